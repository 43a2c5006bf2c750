import { expect, test } from '@jest/globals'
import type { RouteName } from '@/services/navigation'
import { ROUTES } from '../everyRoute'
import { ask, disk, signIn, startAsGuest, touched, walk } from './badDay'
import { asText, spoilt } from './records'

const wrongFields = (wrong: unknown) => (sample: unknown) =>
  typeof sample === 'string' ? '{"a":' : asText(spoilt(sample, wrong))

/** Only these meet the further kinds of rubbish: the others draw nothing that is stored. */
const reading = new Set<RouteName>()

// Before any test: some records are read as soon as their code is loaded.
disk.holds = wrongFields({ a: {} })

test('an object in every field of every record: the app starts', startAsGuest)

test('every route opens for a guest', async () => {
  for (const name of await walk(ROUTES)) reading.add(name)
})

test('and for a member', async () => {
  await signIn('1')
  for (const name of await walk(ROUTES)) reading.add(name)
  await ask('你都记了什么', /豆卷的本子/)
})

const KINDS: [kind: string, holds: typeof disk.holds, noRecord?: true][] = [
  ['a text in every field', wrongFields('七')],
  ['a number in every field', wrongFields(-7.5)],
  ['null in every field', wrongFields(null)],
  ['no JSON', () => '[{', true],
  ['a number', () => '7', true],
  ['null', () => 'null'],
  ['a list', () => '[null,7,[]]'],
  ['an empty object', () => '{}'],
]

test.each(KINDS.map(([kind, holds, noRecord], index) => ({ kind, holds, noRecord, id: String(index + 2) })))(
  '$kind under every key',
  async ({ holds, noRecord, id }) => {
    disk.holds = holds
    disk.written.clear()
    await signIn(id)
    await walk([...reading])
    await ask('我吃了一碗米饭', /记上了|没记|没办|没读出来/)
    if (noRecord) expect(touched('evenGarbled')).toEqual([])
  },
)
