import { expect, test } from 'vitest'
import { cart } from '@/services/ordering/cart'
import { speech } from '@/services/speaking/speech'
import { openFace } from './face.testing'

// An impatient user, a slow server that sometimes fails, and another voice of the app that breaks in.

const TEXTS = [
  '你好',
  '来杯奶茶',
  '明早七点叫我',
  '打开菜单',
  '我今天130斤',
  '只在手机记住：钥匙在花盆下面',
  '跳舞',
  '停',
  '安静陪着我',
  '帮我写篇文章',
  '我不会点菜',
  '以后我说出门，你就说路上小心，打开篮子',
  '对',
  '出门',
]
const STEPS = 80

test.each([1, 2, 3, 4, 5, 6])(
  'seed %i: no sound into the microphone or from behind, and nothing hangs',
  async (seed) => {
    let dice = seed * 7919
    const pick = <T>(choices: readonly T[]): T => {
      dice = (dice * 48_271) % 2_147_483_647
      return choices[dice % choices.length]!
    }
    const app = await openFace({ greets: true })
    const { face, speaker } = app
    app.server.meddle(async ({ path }) => {
      if (path !== '/api/chat-stream' && !path.endsWith('/teach')) return
      await new Promise((resolve) => setTimeout(resolve, pick([0, 300, 2000])))
      if (pick([false, false, false, true])) throw new TypeError('Network request failed')
    })
    const pause = () => app.wait(pick([0, 50, 300, 700, 2500]))
    const mishap = () =>
      pick([
        () => cart.add({ id: 'milk_tea', name: '奶茶', price: 12 }),
        () => speech.claim({ pause() {} }, 'pickup'),
        () => {},
      ])()

    async function expectSilence() {
      const before = [speaker.sounded.length, app.opened.length]
      mishap()
      await pause()
      expect([speaker.sounded.length, app.opened.length]).toEqual(before)
    }

    let blur = app.blur
    app.atTheEnd(() => blur())
    const type = () => void face.onTalkText(pick(TEXTS))
    const ACTS = [
      type,
      type,
      mishap,
      () => face.touch('belly', pick([false, true])),
      async function press() {
        speech.stop()
        face.onTalkBar('rec')
        await expectSilence()
        expect(app.view().phase).toBe('hearing')
        face.onTalkBar('asr')
        await pause()
        if (pick([false, true])) type()
        face.onTalkBar('idle')
      },
      async function leave() {
        blur()
        await expectSilence()
        blur = face.focus()
      },
    ]

    for (let step = 1; step <= STEPS; step++) {
      await pick(ACTS)()
      await (step % 4 ? pause() : app.rested())
    }
    blur()
    expect(speaker.players).toBe(0)
    expect(JSON.stringify([app.requests, speaker.fetched])).not.toMatch(/花盆|130斤/)
  },
)
