import { vi } from 'vitest'
import type { AudioPlayer, PlayerStatus } from '@/platform/sound/contract'
import { speech } from '@/services/speaking/speech'
import { createReadAloud, type Effects, type Given } from './readAloud'
import { buttonSign, statusLine } from './wording'

export const READY = {
  status: 'ready',
  voice_label: '小禾',
  parts: [0, 1, 2].map((index) => ({ index, url: `https://sounds.test/${index}` })),
}

export const POST = { id: 'p1', title: '标题', body: '第一段话\n第二段话', author: { name: '阿云' } }

/** A player that reports only when the test says so. */
function fakePlayer(source: string | number) {
  const listeners = new Set<(status: PlayerStatus) => void>()
  const player = {
    source: decodeURIComponent(String(source)),
    playing: false,
    removed: false,
    rate: 1,
    currentTime: 0,
    play: () => void Object.assign(player, { playing: !player.removed }),
    pause: () => void Object.assign(player, { playing: false }),
    remove: () => void Object.assign(player, { playing: false, removed: true }),
    replace: (source: string) => void Object.assign(player, { source, playing: false, currentTime: 0 }),
    setRate: (rate: number) => void Object.assign(player, { rate }),
    seekTo: async (currentTime: number) => void Object.assign(player, { currentTime }),
    showOnLockScreen() {},
    onStatus(listener: (status: PlayerStatus) => void) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    report(change?: Partial<PlayerStatus>) {
      const { playing, currentTime } = player
      const status = { loaded: true, playing, finished: false, currentTime, duration: 100, error: null, ...change }
      for (const listener of [...listeners]) listener(status)
    },
    finish() {
      Object.assign(player, { playing: false, currentTime: 100 }).report({ finished: true })
    },
  }
  return player
}

/** Shows the bar, with the test's clock. The server gives the `answers` in order, and the last one from then on. */
export async function showBar(more: Partial<Given> = {}, answers: unknown[] = [READY]) {
  const players: ReturnType<typeof fakePlayer>[] = []
  const onNext = vi.fn()
  const given = { post: POST, autoStart: true, wantedAt: Date.now(), onNext, ...more }
  const stored = new Map<string, string>()
  const askAudio = vi.fn<Effects['askAudio']>(async () => {
    const audio = answers.length > 1 ? answers.shift() : answers[0]
    if (audio instanceof Error) throw audio
    return { audio }
  })
  const bar = createReadAloud(given, {
    askAudio,
    speech,
    holdBackground: () => () => {},
    storage: { get: async (key) => stored.get(key) ?? null, set: async (key, value) => void stored.set(key, value) },
    createPlayer(source) {
      players.push(fakePlayer(source))
      return players.at(-1) as unknown as AudioPlayer
    },
  })
  await bar.start()
  await vi.advanceTimersByTimeAsync(0)

  const isMusic = ({ source }: { source: string }) => !source.startsWith('http')
  const voices = () => players.filter((player) => player.playing && !isMusic(player))
  return {
    bar,
    players,
    stored,
    askAudio,
    onNext,
    voices,
    follow: (change: Partial<Given>) => bar.follow({ ...given, ...change }),
    musicPlays: () => players.some((player) => player.playing && isMusic(player)),
    shown: () => [buttonSign(bar.getSnapshot()), statusLine(bar.getSnapshot())],
    /** The one voice that plays. */
    voice() {
      const [only, second] = voices()
      if (!only || second) throw new Error(`${voices().length} voices play`)
      return only
    },
  }
}
