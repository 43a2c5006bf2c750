import { createHash, randomUUID } from 'node:crypto'
import { DEFAULT_AVATAR_STYLE, DEFAULT_AVATAR_TAGS, MAX_HOBBIES } from '@/constants/avatarTags'
import { bjDate } from '@/lib/bjDate'
import { type Fields, listOf, textOf } from '@/lib/shape'
import { Refusal } from '../http'
import { keptFor, type Member, type World } from '../world'
import { paintPortrait, type Sitter } from './portrait/portrait'

// Ready-made avatars, and those drawn for one member. This server can't see what a photo shows:
// the photo only shuffles the colours, and is not kept.

export const AVATAR_PATH = '/api/writing/avatars'

const CANDIDATES = 6
const DRAWINGS_A_DAY = 5

const PRESETS = new Map<string, Sitter>(
  [
    ['女', '80后', '草原'],
    ['男', '70后', '城市夜晚'],
    ['女', '00后', '猫'],
    ['男', '90后', '音乐'],
    ['女', '90后', '种花'],
    ['男', '80后', '骑马'],
    ['女', '60后', '读书'],
    ['男', '00后', '跑步'],
  ].map(([gender = '', era = '', hobby = ''], index) => [
    `preset-${index + 1}`,
    { gender, era, hobby, style: DEFAULT_AVATAR_STYLE, seed: index * 101 },
  ]),
)

const drawnFor = keptFor<Member, { sitters: Map<string, Sitter>; days: string[] }>(() => ({
  sitters: new Map(),
  days: [],
}))

/** Painted when it is first looked at. */
const pictureOf = keptFor<Sitter, Buffer>(paintPortrait)

const show = (id: string) => ({ id, url: `${AVATAR_PATH}/${id}` })

export const presets = () => [...PRESETS.keys()].map(show)
export const presetUrl = (number: number) => show(`preset-${number}`).url

function tagOf(group: keyof typeof DEFAULT_AVATAR_TAGS, tag: unknown): string {
  if (!DEFAULT_AVATAR_TAGS[group].includes(textOf(tag))) throw new Refusal(400, '有个标签豆卷不认识', 'BAD_TAG')
  return textOf(tag)
}

export function drawAvatars(world: World, member: Member, { gender, era, hobbies, style, photo }: Fields) {
  const tags = { gender: tagOf('gender', gender), era: tagOf('era', era), style: tagOf('style', style) }
  const likings = listOf(hobbies)
    .slice(0, MAX_HOBBIES)
    .map((hobby) => tagOf('hobbies', hobby))
  const { sitters, days } = drawnFor(member)
  const today = bjDate(world.now())
  const left = DRAWINGS_A_DAY - days.filter((day) => day === today).length
  if (left <= 0) throw new Refusal(429, '今天摇完了，明天再来', 'NO_DRAWINGS_LEFT')
  days.push(today)
  const seed = createHash('sha256')
    .update(`${member.id} ${days.length} ${textOf(photo)}`)
    .digest()
    .readUInt16BE()
  const candidates = Array.from({ length: CANDIDATES }, (_, index) => {
    const id = randomUUID()
    sitters.set(id, { ...tags, hobby: likings[index % likings.length] ?? '', seed: seed + index })
    return show(id)
  })
  return { candidates, left_today: left - 1 }
}

/** The address of a preset, or of a picture that was drawn for this very member. */
export function chosenAvatar(member: Member, { preset_id, candidate_id }: Fields): string {
  const id = textOf(preset_id ?? candidate_id)
  if (!(preset_id ? PRESETS : drawnFor(member).sitters).has(id)) {
    throw new Refusal(404, '这个头像不在了，换一个吧', 'NO_AVATAR')
  }
  return show(id).url
}

export function avatarPicture(world: World, id = ''): Buffer {
  const [sitter] = [PRESETS, ...[...world.members.values()].map((member) => drawnFor(member).sitters)].flatMap(
    (sitters) => sitters.get(id) ?? [],
  )
  if (!sitter) throw new Refusal(404, '这个头像不在了', 'NO_AVATAR')
  return pictureOf(sitter)
}
