import { randomBytes, randomInt } from 'node:crypto'
import type { FastifyInstance } from 'fastify'
import { isMobile, maskedPhone } from '@/lib/mobileNumber'
import { bodyOf, Refusal, signedIn } from '../../http'
import { noteInvitation } from '../../ordering/promotions'
import { MEMBER_RATE } from '../../seed/menu'
import { type Member, numberOfMember, POINT_CENTS, POINTS_CAP, type World } from '../../world'
import { writerOf } from '../../writing/writers'

const CODE_LASTS_MS = 5 * 60_000
const RESEND_AFTER_S = 60
const WELCOME_POINTS = 20

const ageOf = (member: Member) => (member.extra.age ?? {}) as { age_range?: string; birthday?: string }

const isNumber = (phone: unknown): phone is string => typeof phone === 'string' && isMobile(phone)

export const memberRecord = (member: Member) => ({
  id: member.id,
  name: member.name,
  phone: maskedPhone(member.phone),
  phone_full: member.phone,
  points: member.points,
  points_value: { point_cents: POINT_CENTS, cap_ratio: POINTS_CAP },
  member_discount_rate: MEMBER_RATE,
  writer_avatar_url: writerOf(member).avatarUrl,
  opening: {
    enabled: true,
    founder_no: numberOfMember(member),
    founder_rate: MEMBER_RATE,
    fries: member.extra.fries === 'used' ? ('used' as const) : ('claimed' as const),
  },
})

export function addAccount(app: FastifyInstance, world: World) {
  app.post('/api/auth/send-code', async (request) => {
    const { phone } = bodyOf(request)
    if (!isNumber(phone)) throw new Refusal(400, '手机号不对', 'BAD_PHONE')
    const last = world.codes.get(phone)
    const wait = last ? Math.ceil(RESEND_AFTER_S - (world.now() - last.sentAt) / 1000) : 0
    if (wait > 0) throw new Refusal(429, `发得太快了，${wait} 秒后再试`, 'TOO_SOON', { retry_after_seconds: wait })
    const code = String(randomInt(100_000, 1_000_000))
    world.codes.set(phone, { code, sentAt: world.now() })
    world.say(`SMS to ${phone}: code ${code}, good for 5 minutes`)
    return { ok: true, retry_after_seconds: RESEND_AFTER_S }
  })

  app.post('/api/auth/register', async (request) => {
    const { phone, code, name, inviter_phone } = bodyOf(request)
    if (!isNumber(phone)) throw new Refusal(400, '手机号不对', 'BAD_PHONE')
    const sent = world.codes.get(phone)
    if (!sent || sent.code !== code || world.now() - sent.sentAt > CODE_LASTS_MS) {
      throw new Refusal(400, '验证码不对或已过期', 'BAD_CODE')
    }
    world.codes.delete(phone)
    const known = [...world.members.values()].find((member) => member.phone === phone)
    const member = known ?? {
      id: `${world.members.size + world.deletedMembers + 1}${world.run}`,
      name: typeof name === 'string' && name ? name.slice(0, 20) : `牧民${phone.slice(-4)}`,
      phone,
      points: WELCOME_POINTS,
      extra: {},
    }
    world.members.set(member.id, member)
    const inviter = [...world.members.values()].find((other) => other.phone === inviter_phone && other !== member)
    if (inviter && !known) noteInvitation(world, inviter, member)
    const token = randomBytes(18).toString('base64url')
    world.sessions.set(token, member.id)
    return { ...memberRecord(member), token, referral: { ok: !known && Boolean(inviter) } }
  })

  app.post('/api/auth/logout', async (request) => {
    signedIn(world, request)
    world.sessions.delete(String(request.headers['x-token']))
    return { ok: true }
  })

  app.get('/api/me', async (request) => memberRecord(signedIn(world, request)))

  app.get('/api/me/age', async (request) => {
    const { age_range = null, birthday = null } = ageOf(signedIn(world, request))
    return { need_age: !age_range, age_range, birthday }
  })

  app.post('/api/me/age', async (request) => {
    const member = signedIn(world, request)
    const { age_range, birthday } = bodyOf(request)
    if (typeof age_range !== 'string' || !age_range) throw new Refusal(400, '没有这个年龄段', 'BAD_AGE')
    const day = birthday === undefined ? undefined : String(birthday)
    if (day !== undefined && Number.isNaN(Date.parse(day)))
      throw new Refusal(400, '没有这一天，看看生日写对没有', 'BAD_DAY')
    member.extra.age = { age_range, birthday: day }
    return { ok: true }
  })
}
