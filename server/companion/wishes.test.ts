import { expect, test } from 'vitest'
import { menu } from '../seed/menu'
import { readWishes } from './wishes'

test.each([
  ['来两份手把肉，一杯奶茶和三个拉丝饼', 'add 2 手把肉, add 1 咸奶茶, add 3 拉丝饼'],
  ['手把肉两份薯条一份', 'add 2 手把肉, add 1 草原现切薯条'],
  ['来12个馅饼、十五串羊肉串', 'add 12 牛肉大葱馅饼, add 15 羊肉串'],
  ['羊肉串来五串', 'add 5 羊肉串'],
  ['奶茶和薯条各来一份', 'add 1 咸奶茶, add 1 草原现切薯条'],
  ['不要薯条和奶茶', 'remove 1 草原现切薯条, remove 1 咸奶茶'],
  ['薯条不要了，来份奶皮子薯条', 'remove 1 草原现切薯条, add 1 奶皮子薯条'],
  ['把薯条换成沙拉', 'remove 1 草原现切薯条, add 1 奶豆腐沙拉'],
  ['手把肉改成三份，少一份薯条', 'set 3 手把肉, less 1 草原现切薯条'],
  ['去掉一份羊肉串，奶茶减掉两杯', 'less 1 羊肉串, less 2 咸奶茶'],
  ['羊肉串只要两串，奶茶一杯就够了', 'set 2 羊肉串, set 1 咸奶茶'],
  ['把薯条换成两杯奶茶', 'remove 1 草原现切薯条, add 2 咸奶茶'],
  ['把两份羊肉串换成一份手把肉', 'less 2 羊肉串, add 1 手把肉'],
  ['来两份手把肉，不对，三份', 'add 3 手把肉'],
  ['来一杯奶茶和两份手把肉，还是三份吧', 'add 1 咸奶茶, add 3 手把肉'],
  ['来两份手把肉，说错了，羊肉串', 'add 2 羊肉串'],
  ['不对，只吃了沙拉', 'name 1 奶豆腐沙拉'],
  ['来两份手把肉，不要三份', 'add 2 手把肉'],
  ['来两份手把肉，算了，不要了', ''],
  ['来手把肉，三份', 'add 3 手把肉'],
  ['来一份羊肉焖面，不要放辣', 'add 1 羊肉焖面'],
  ['有奶茶吗', 'ask 1 咸奶茶'],
  ['今天天气怎么样', ''],
])('%s', (text, wishes) => {
  const read = readWishes(text, menu)
  expect(read.map(({ kind, count, dish }) => `${kind} ${count} ${dish.name}`).join(', ')).toBe(wishes)
})
