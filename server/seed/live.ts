/** Guests who are in the live chat before anyone signs up. They have no account. */
export const VIEWERS = {
  g1: '巴特尔',
  g2: '加班的小周',
  g3: '萨日娜',
  g4: '隔壁老王',
} as const

/** Oldest first. */
export const QUESTIONS: [author: keyof typeof VIEWERS, text: string][] = [
  ['g1', '今天的羊排是早上到的吗？'],
  ['g4', '主播看我主播看我'],
  ['g2', '现在下单，二十分钟后到店能取上吗？想让串儿少放点辣，孜然多来点'],
  ['g3', '锅里熬的是咸奶茶吧，隔着屏幕都闻见了'],
  ['g4', '怎么还不念我的名字'],
  ['g1', '左边那串该翻面了'],
]
