import { expect, test } from '@jest/globals'
import { runSkill } from '@/companion/skills/runSkill'
import { loadSkills } from '@/companion/skills/skillsStore'
import { matchSkill } from '@/companion/skills/teachTalk'
import { navigator } from '@/services/navigation'
import { tray } from './native/notifications'
import { dialog } from './native/system'
import { press, see, start, type, until } from './phone'

const ME = 'u:1'

test('a skill taught on the screen sets the wake call when its trigger is said', async () => {
  await start({ member: true })
  navigator.navigate('DoujuanSkills')
  await see('教豆卷一个本事')
  await press('打字')
  await type(/^以后我说『出门』/, '以后我说睡了，你就说好梦，六点半叫我起床')
  await press('好')
  await press('对，记住')
  await see('记住啦！以后主人说『睡了』就行。')

  const lines: string[] = []
  const skill = matchSkill('豆卷，我睡了。', (await loadSkills(ME)).skills)!
  const turn = { identity: ME, number: 1, stale: () => false } as const
  await runSkill(skill, { ...turn, say: async (line) => lines.push(line), navigate: () => {} })
  expect(lines).toEqual(['好梦', '明早06:30豆卷叫主人起床。'])
  expect([...tray.scheduled.values()].map(({ trigger }) => trigger)).toContainEqual(
    expect.objectContaining({ type: 'daily', hour: 6, minute: 30 }),
  )
})

test('it is renamed and forgotten, and another is adopted from the square', async () => {
  await press('改口令')
  await type('新口令', '困了')
  await press('改')
  await see('『困了』『睡了』')
  await press('删')
  await until(() => expect(dialog?.title).toBe('忘掉这个本事？'))
  dialog?.press('忘掉')
  await see('我的本事 · 0')

  await press('技能广场')
  await press('教给我的豆卷')
  await see('我的本事 · 1')
})
