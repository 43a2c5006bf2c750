import { PAPER } from '@/constants/reading'
import { CARD_TONES, SQUARE } from '@/constants/squareStyles'
import type { Page } from '../page'
import { SQUARE_STYLE, SQUARE_TOOLS } from './common'

// The square itself: everybody's posts in two columns, and the ways to write one.

const STYLE = `
  .strip { margin: 0 -12px; padding: 6px 12px; overflow-x: auto; scrollbar-width: none }
  .strip { gap: 2px }
  .strip button { flex: none; max-width: 10em }
  #errands { gap: 8px }
  #errands button { border: 1px solid ${PAPER.line} }
  .invite { padding: 12px 12px 12px 14px; border-radius: 12px; background: ${SQUARE.card} }
  .invite h1 { margin: 0; font-size: 16px }
  #mine button { display: block; width: 100%; margin-top: 8px; border-radius: 12px; text-align: left }
  #mine button { background: ${SQUARE.pineTint}; color: ${SQUARE.pine}; font-size: 13px; font-weight: 400 }
  #wall { display: flex; align-items: flex-start; justify-content: center; gap: 10px }
  .post { display: block; margin-bottom: 10px; overflow: hidden; border-radius: 12px; background: ${SQUARE.card} }
  .post { color: inherit; text-decoration: none }
  .post:active { opacity: .85 }
  .post img { display: block; width: 100%; height: auto; background: ${PAPER.deep} }
  .post h2 { font-size: 15px; line-height: 21px }
  .tile { display: flex; align-items: flex-end; min-height: 118px; padding: 12px; color: ${SQUARE.cream} }
  .post .tile h2 { font-size: 17px; line-height: 24px; -webkit-line-clamp: 4 }
  ${CARD_TONES.map((color, tone) => `.tone${tone} { background: ${color} }`).join(' ')}
  .words { padding: 10px }
  .words p, .post h2 { display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 2; overflow: hidden }
  .words p { margin: 0 0 6px; color: ${PAPER.inkSoft}; font-size: 13px; line-height: 19px }
  .words h2 + p { margin-top: 5px }
  .words small { font-size: 11px }
  .words .line { gap: 6px }
`

const SCRIPT = `
  let cards = null
  let topic = ''

  function buzzOf({ ai_comments, coming, human_comments, likes }) {
    if (ai_comments) return make('span.pill', {}, 'AI 在聊 ' + ai_comments)
    return make('small', {}, coming ? 'AI 网友赶来中' : '💬 ' + human_comments + ' ♡ ' + likes)
  }

  function drawCard(card) {
    const { id, cover, author } = card
    const title = make('h2', {}, card.title)
    function onclick(event) {
      if (!inApp()) return
      event.preventDefault()
      tell({ type: 'open_post', id })
    }
    const top = cover
      ? make('img', { loading: 'lazy', src: cover.url, width: cover.w, height: cover.h, alt: '' })
      : make('div.tile.tone' + card.tone, {}, title)
    const foot = make('div.line', {}, make('small.rest.cut', {}, author.name + (author.ai ? ' · AI' : '')), buzzOf(card))
    const words = make('div.words', {}, cover && title, make('p', {}, card.excerpt), foot)
    return make('a.post', { href: '/j/w/p/' + encodeURIComponent(id), onclick }, top, words)
  }

  function choose(next) {
    topic = next
    $('invite').textContent = topic ? '也写写「' + topic + '」' : '今天想写点什么？'
    for (const chip of $('topics').children) chip.setAttribute('aria-pressed', chip.value === topic)
    const chosen = cards.filter((card) => !topic || card.topic === topic)
    const column = (side) => make('div.rest', {}, ...chosen.filter((_, index) => index % 2 === side).map(drawCard))
    fill('wall', column(0), column(1))
  }

  function drawWall(answer) {
    if (JSON.stringify(answer.cards) === JSON.stringify(cards)) return
    cards = answer.cards
    const topics = [...new Set(['', ...cards.map((card) => card.topic)])]
    fill('topics', ...topics.map((value) => make('button.plain.cut', { value, onclick: () => choose(value) }, value || '全部')))
    choose(topics.includes(topic) ? topic : '')
  }

  function drawMine({ me }) {
    const [draft] = me.drafts
    const goOn = () => tell({ type: 'edit_draft', id: draft.id })
    fill(
      'mine',
      draft && button('.cut', '接着写 › ' + (draft.title || draft.excerpt || '无题'), goOn),
      !me.avatar_url && button('', '还没有头像，做一个你 ›', () => tell({ type: 'avatar' })),
    )
  }

  const loadWall = newestOnly('/api/w/cards', drawWall, (error) => cards || fill('wall', failure(error, load)))
  const loadMine = newestOnly('/api/w/me', drawMine, () => fill('mine'))

  function load() {
    $('write').hidden = $('errands').hidden = !inApp()
    loadWall()
    if (token && inApp()) loadMine()
    else fill('mine')
  }

  const ERRANDS = [
    ['我写过的', { type: 'open_me' }],
    ['豆卷备菜', { type: 'game' }],
    ['叠汉堡', { type: 'game', g: 'g' }],
    ['看菜单', { type: 'go', to: 'menu' }],
  ]
  fill('errands', ...ERRANDS.map(([word, message]) => button('.plain', word, () => tell(message))))
  $('write').onclick = () => tell({ type: 'write', topic: topic || undefined })
  keepFresh(load)
`

export const WALL_PAGE: Page = {
  title: '大家在写',
  style: SQUARE_STYLE + STYLE,
  body: `<header class="invite line">
      <div class="rest"><h1 id="invite">今天想写点什么？</h1><small>说几句就行，豆卷帮你整理</small></div>
      <button id="write" class="main">＋ 写一篇</button>
    </header>
    <div id="mine"></div>
    <nav id="topics" class="line strip" aria-label="话题"></nav>
    <main id="wall"><div class="middle">正在打开…</div></main>
    <nav id="errands" class="line strip" aria-label="别的去处"></nav>`,
  script: SQUARE_TOOLS + SCRIPT,
}
