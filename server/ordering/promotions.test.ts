import { expect, test } from 'vitest'
import { createWorld, type Member } from '../world'
import { claimPacket, invitationsOf, noteInvitation, packetsOf } from './promotions'

const someone = (id: string): Member => ({ id, name: '牧民', phone: '13800138000', points: 0, extra: {} })

test("a packet is one member's, is claimed once however often asked, and ends with Sunday night", () => {
  let now = Date.parse('2030-05-05T23:59:00+08:00')
  const world = { ...createWorld(), now: () => now }
  const member = someone('1')
  const { id } = packetsOf(world, member)[0]!
  const claimed = claimPacket(world, member, id)
  expect(claimed).toMatchObject({ status: 'claimed', use_ends_at: '2030-05-05T15:59:59.000Z' })
  expect(claimPacket(world, member, id)).toEqual(claimed)
  expect(packetsOf(world, someone('2'))).toMatchObject([{ status: 'claimable' }])

  now += 60_000
  expect(packetsOf(world, member)).toMatchObject([{ status: 'claimable' }])
  expect(() => claimPacket(world, member, id)).toThrow('过期')
})

test('every friend brings points; three make a group, and the next one has to wait', () => {
  let now = 0
  const world = { ...createWorld(), now: () => now }
  const member = someone('1')
  const afterFriends = (count: number) => {
    for (let friend = 0; friend < count; friend++) noteInvitation(world, member, someone('2'))
    return invitationsOf(world, member).pin
  }
  expect(afterFriends(2)).toMatchObject({ joined: 2, ticket: false })
  expect(afterFriends(1)).toMatchObject({ ticket: true })
  now += 2 * 86_400_000
  expect(afterFriends(1)).toMatchObject({ joined: 0, ticket: false, cooldown: true })
  expect(member.points).toBe(60)
})
