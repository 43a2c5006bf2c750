import type { Page } from './page'

// Questions on which the neighbours take sides.

export interface Topic {
  id: string
  title: string
  text: string
  sides: [string, string]
  /** The first side as the night stage's ticker says it. */
  claim: string
  /** How many of the AI voters take the first side. */
  aiFor: number
}

export const AI_VOTERS = 100

export const TOPICS: Topic[] = [
  {
    id: 't1',
    title: '奶茶该是咸的还是甜的？',
    text: '家里来了南方亲戚，一壶奶茶煮出两种意见。',
    sides: ['咸的', '甜的'],
    claim: '奶茶就该是咸的',
    aiFor: 68,
  },
  {
    id: 't2',
    title: '烧麦要不要蘸醋？',
    text: '有人说蘸了才解腻，有人说蘸了就尝不出羊肉。',
    sides: ['要蘸', '不蘸'],
    claim: '吃烧麦一定要蘸醋',
    aiFor: 41,
  },
  {
    id: 't3',
    title: '朋友聚餐，该不该各付各的？',
    text: '每回都是老王抢着买单，大家有点不好意思了。',
    sides: ['各付各的', '轮着请'],
    claim: '朋友聚餐，还是各付各的好',
    aiFor: 55,
  },
]

export const JURY: Page = {
  title: '大家在说',
  body: `<h1>大家在说</h1>${TOPICS.map(
    ({ id, title, text }) => `<a class="card" href="/j/${id}"><h2>${title}</h2><small>${text}</small></a>`,
  ).join('')}`,
}

const TO_ALL = '<p><a href="/j">看看别的话题 ›</a></p>'

export const NO_TOPIC: Page = { title: '大家在说', body: `<h1>这个话题已经结束了</h1>${TO_ALL}` }

export const topicPage = ({ id, title, text, sides, aiFor }: Topic): Page => ({
  title,
  body: `<h1>${title}</h1>
    <section class="card">
      <p>${text}</p>
      <div id="sides" class="row">${sides.map((side) => `<button>${side}</button>`).join('')}</div>
      <small id="remark" role="status">你站哪边？</small>
      <p><small>${AI_VOTERS} 个 AI 里，${aiFor} 个站「${sides[0]}」，${AI_VOTERS - aiFor} 个站「${sides[1]}」。</small></p>
    </section>${TO_ALL}`,
  script: `
    const sides = ${JSON.stringify(sides)}
    const buttons = [...$('sides').children]
    const say = (remark) => ($('remark').textContent = remark)
    function draw({ votes, mine }) {
      buttons.forEach((button, side) => {
        button.textContent = sides[side] + ' · ' + votes[side]
        button.setAttribute('aria-pressed', side === mine)
      })
      if (mine !== null) say('你站「' + sides[mine] + '」。')
    }
    const count = (vote) => ask('/api/jury/${id}/votes', vote).then(draw, () => say('网络连不上，再试一次。'))
    buttons.forEach((button, side) => (button.onclick = () => (token ? count({ side }) : say('登录了才能投票。'))))
    count()`,
})
