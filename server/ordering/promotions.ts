import { Refusal } from '../http'
import { keptFor, type Member, type World } from '../world'

// What the restaurant gives its members: each week's red packet, and rewards for bringing friends.

const DAY_MS = 86_400_000
const BEIJING_AHEAD_MS = 8 * 3_600_000
/** Day 0 of the clock was a Thursday. */
const DAYS_SINCE_MONDAY = 3

const CAMPAIGN = 'weekly_fries'
/** Points for each of the two, the member who invited and the friend. */
export const INVITE_AWARD = 15
const GROUP_SIZE = 3
/** After a full group: how long it is celebrated, and when the next may begin. */
const TICKET_LASTS_MS = DAY_MS
const NEXT_GROUP_AFTER_MS = 7 * DAY_MS

/** Counts the restaurant's weeks, each of which ends with Sunday night. */
export const weekOf = (now: number) => Math.floor(((now + BEIJING_AHEAD_MS) / DAY_MS + DAYS_SINCE_MONDAY) / 7)

const endOfWeek = (week: number) => ((week + 1) * 7 - DAYS_SINCE_MONDAY) * DAY_MS - BEIJING_AHEAD_MS - 1000

const giftsOf = keptFor((_member: Member) => ({
  claimedInWeek: null as number | null,
  hasInviter: false,
  invited: 0,
  /** Friends in the group that is being gathered. */
  joined: 0,
  groupFullAt: Number.NEGATIVE_INFINITY,
}))

export const hasClaimed = (world: World, member: Member) => giftsOf(member).claimedInWeek === weekOf(world.now())

export type Packet = ReturnType<typeof weeklyPacket>

function weeklyPacket(world: World, member: Member) {
  const week = weekOf(world.now())
  const claimed = hasClaimed(world, member)
  const unused = claimed ? 'claimed' : 'claimable'
  return {
    id: `${CAMPAIGN}_${week}`,
    campaign_key: CAMPAIGN,
    period_key: String(week),
    ...(claimed && { benefit_id: `b${member.id}_${week}` }),
    title: '1 元薯条红包',
    description: '店里吃或打包，搭任意一道菜就能用',
    // An order that uses the coupon stores its week in `extra.coupon`.
    status: member.extra.coupon === week ? 'used' : unused,
    use_ends_at: new Date(endOfWeek(week)).toISOString(),
    expires_text: '本周日 24:00 前有效',
  }
}

/** A member's red packets, as the inbox and a card's `promo` carry them. */
export const packetsOf = (world: World, member: Member): Packet[] => [weeklyPacket(world, member)]

/** Gives the claimed packet; the same again to someone who asks twice because the first answer was lost. */
export function claimPacket(world: World, member: Member, id: string): Packet {
  const packet = packetsOf(world, member).find((each) => each.id === id || each.campaign_key === id)
  if (!packet) throw new Refusal(404, '那个红包过期了，领这周的吧', 'NO_SUCH_PACKET')
  if (packet.status === 'used') throw new Refusal(409, '这周的已经用过了，下周一再来', 'PACKET_USED')
  giftsOf(member).claimedInWeek = weekOf(world.now())
  return weeklyPacket(world, member)
}

/** A friend names the member who brought them. False when they have named one before. */
export function noteInvitation(world: World, inviter: Member, friend: Member): boolean {
  if (giftsOf(friend).hasInviter) return false
  giftsOf(friend).hasInviter = true
  friend.points += INVITE_AWARD
  inviter.points += INVITE_AWARD
  giftsOf(inviter).invited++
  joinGroup(world, inviter)
  return true
}

function joinGroup(world: World, inviter: Member): void {
  const gifts = giftsOf(inviter)
  if (world.now() - gifts.groupFullAt < NEXT_GROUP_AFTER_MS || ++gifts.joined < GROUP_SIZE) return
  Object.assign(gifts, { joined: 0, groupFullAt: world.now() })
  world.say(`${inviter.name} has a full group. The free meal is not on this server's menu, so it stays owed`)
}

/** How far someone has come with bringing friends; a guest stands at the beginning. */
export function invitationsOf(world: World, member: Member | null) {
  const gifts = member && giftsOf(member)
  const sinceFull = gifts ? world.now() - gifts.groupFullAt : Number.POSITIVE_INFINITY
  const ticket = sinceFull < TICKET_LASTS_MS
  return {
    invite: { enabled: true, invited: gifts?.invited ?? 0, invite_award: INVITE_AWARD },
    pin: { ticket, cooldown: !ticket && sinceFull < NEXT_GROUP_AFTER_MS, joined: gifts?.joined ?? 0, need: GROUP_SIZE },
  }
}
