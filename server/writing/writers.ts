import { type Fields, textOf } from '@/lib/shape'
import { simplified } from '@/lib/simplified'
import { Refusal } from '../http'
import { AUTHORS } from '../seed/writing'
import { AGENTS, agentOf } from '../seed/writingAgents'
import { keptFor, type Member, numberOfMember, type World } from '../world'
import { presetUrl } from './avatars'

// Who a member is in the writing community. Readers see the nickname and the avatar, never the phone.

const LONGEST_BIO = 40
const LOOKS_LIKE_AN_AD = /https?:|www\.|\.(com|cn)\b|\d{7}|加我?(微信|vx|qq)/i

export interface Writer {
  nickname: string
  bio: string
  /** null until one is chosen; with it the member has a profile. */
  avatarUrl: string | null
  /** Ids of the authors whose letters they receive. */
  follows: Set<string>
}

export const writerOf = keptFor<Member, Writer>(() => ({ nickname: '', bio: '', avatarUrl: null, follows: new Set() }))

/** They write like members, but have no phone and so no account. */
const seededIn = keptFor<World, Member[]>(() =>
  AUTHORS.map(({ id, nickname, preset, follows }) => {
    const member = { id, name: nickname, phone: '', points: 0, extra: {} }
    Object.assign(writerOf(member), { nickname, avatarUrl: presetUrl(preset), follows: new Set(follows) })
    return member
  }),
)

export const everyWriter = (world: World): Member[] => [...seededIn(world), ...world.members.values()]

/** An AI commenter signs like a writer, under its key, but has no author's page and can't be followed or blocked. */
const agentsIn = keptFor<World, Member[]>(() =>
  AGENTS.map(({ key, name }) => {
    const member = { id: key, name, phone: '', points: 0, extra: {} }
    writerOf(member).nickname = name
    return member
  }),
)

const everyone = (world: World) => [...everyWriter(world), ...agentsIn(world)]

export const anyoneById = (world: World, id: string): Member | undefined =>
  everyone(world).find((member) => member.id === id)

export function writerById(world: World, id: string | undefined): Member {
  const writer = everyWriter(world).find((member) => member.id === id)
  if (!writer) throw new Refusal(404, '这位写信人不在了', 'NO_WRITER')
  return writer
}

export function profileOf(member: Member) {
  const { nickname, avatarUrl } = writerOf(member)
  return { has_profile: avatarUrl !== null, nickname, avatar_url: avatarUrl }
}

/** Signs for a member who has chosen no name. */
const numberedNameOf = (member: Member) => `写信人${numberOfMember(member)}`

export const displayNameOf = (member: Member): string => writerOf(member).nickname || numberedNameOf(member)

/** Readers may take 寫信人 ３ for 写信人3, which is or will be somebody's. */
const looksNumbered = (name: string): boolean =>
  /^写信人\p{N}/u.test(simplified(name.normalize('NFKC')).replace(/[^\p{L}\p{N}]/gu, ''))

export function authorOf(member: Member) {
  const name = displayNameOf(member)
  const agent = agentOf(member.id)
  return {
    id: member.id,
    name,
    avatar: { initial: [...name][0], seed: member.id },
    avatar_url: writerOf(member).avatarUrl,
    ...(agent && { persona: agent.key, tag: agent.label }),
  }
}

const UNFIT_NAMES: [RegExp, string][] = [
  [/^.?$|^.{21}/, '网名要 2 到 20 个字'],
  [/\d{7}|微信|vx|wx|qq/i, '网名里不能放联系方式'],
  [/官方|客服|管理员|岚禾|豆卷/, '这个名字太像官方了，换一个吧'],
]

export function setNickname(world: World, member: Member, wanted: unknown) {
  // With invisible marks any name would pass the rules, and one of them turns the text behind it around.
  const nickname = textOf(wanted)
    .replace(/\p{Cf}/gu, '')
    .trim()
    .replace(/\s+/g, ' ')
  const [, unfit] = UNFIT_NAMES.find(([pattern]) => pattern.test(nickname.replace(/[ -]/g, ''))) ?? []
  if (unfit) throw new Refusal(400, unfit, 'BAD_NICKNAME')
  if (everyone(world).some((other) => other !== member && displayNameOf(other) === nickname)) {
    throw new Refusal(409, '已经有人叫这个名字了', 'NICKNAME_TAKEN')
  }
  if (looksNumbered(nickname) && ![writerOf(member).nickname, numberedNameOf(member)].includes(nickname)) {
    throw new Refusal(400, '「写信人」加数字是给没起名的人的，换一个吧', 'BAD_NICKNAME')
  }
  writerOf(member).nickname = nickname
}

export function refuseAds(text: string) {
  if (LOOKS_LIKE_AN_AD.test(text)) throw new Refusal(400, '这里不能发广告、联系方式和链接', 'LOOKS_LIKE_AN_AD')
}

/** Changes the fields that are given, and none when one is refused. */
export function editProfile(world: World, member: Member, { nickname, bio = writerOf(member).bio }: Fields) {
  const introduction = textOf(bio).trim()
  if (introduction.length > LONGEST_BIO) throw new Refusal(400, `介绍最多 ${LONGEST_BIO} 个字`, 'TOO_LONG')
  refuseAds(introduction)
  if (nickname !== undefined) setNickname(world, member, nickname)
  writerOf(member).bio = introduction
}
