import { PAPER } from '@/constants/reading'
import { SQUARE } from '@/constants/squareStyles'
import type { Page } from '../page'
import { SQUARE_STYLE, SQUARE_TOOLS } from './common'

// One post with its comments. The buttons and the talk bar under it are the app's: it calls `__lanheAct` and
// `__lanheSend`, and hears "counts" and "reply".

const STYLE = `
  body { padding: 0 20px 24px }
  #top { position: sticky; top: 0; z-index: 1; height: 52px; margin: 0 -20px; padding: 0 20px; background: inherit }
  #top { border-bottom: 1px solid ${PAPER.line} }
  #back { min-width: 44px; min-height: 44px; margin: 0 -6px 0 -16px; padding: 0 }
  #back::before { content: ''; display: inline-block; width: 11px; height: 11px; transform: rotate(45deg) }
  #back::before { border: solid ${PAPER.ink}; border-width: 0 0 2px 2px }
  .face { flex: none; width: 30px; height: 30px; border-radius: 15px; background: ${SQUARE.pine} }
  .face { color: ${SQUARE.cream}; font-size: 13px; line-height: 30px; text-align: center }
  h1 { margin: 22px 0 4px; font-size: 23px }
  article p { margin: 14px 0; font-size: 17px; line-height: 1.9; white-space: pre-wrap }
  figure { margin: 18px 0; padding: 8px; background: ${SQUARE.card}; box-shadow: 0 1px 4px ${PAPER.line} }
  figure img { display: block; width: 100%; height: auto; background: ${PAPER.deep} }
  figcaption { padding-top: 6px; color: ${PAPER.inkSoft}; font-size: 13px; text-align: center }
  #talk > h2 { margin: 24px 0 8px; padding-top: 16px; border-top: 1px solid ${PAPER.line} }
  #talk, .comment { scroll-margin: 60px 0 12px }
  .comment { align-items: flex-start; gap: 10px; margin: 0 -8px; padding: 8px; border-radius: 12px }
  .comment.answer { margin-left: 32px }
  .comment.answered { background: ${SQUARE.pineTint} }
  .comment p { margin: 0; white-space: pre-wrap }
  .comment button { margin: -8px -14px -8px auto; font-size: 12px }
  #note { position: fixed; right: 12px; bottom: 12px; left: 12px; padding: 10px 4px 10px 14px; border-radius: 12px }
  #note { background: ${PAPER.ink}; color: ${SQUARE.cream}; font-size: 14px }
  #note:empty { display: none }
  #note button { color: ${PAPER.ink} }
  #note .plain { color: inherit }
  #note textarea { display: block; width: 100%; margin-top: 6px; padding: 6px 8px; border: 0; border-radius: 8px }
  #note textarea { font: inherit; resize: none }
`

/** The post and its comments. */
const DRAWING = `
  const DAY = { timeZone: 'Asia/Shanghai', month: 'long', day: 'numeric' }

  const faceOf = ({ avatar, avatar_url }) =>
    avatar_url ? make('img.face', { src: avatar_url, alt: '' }) : make('span.face', { ariaHidden: true }, avatar.initial)
  const aiMark = ({ is_ai }) => is_ai && make('span.pill', {}, 'AI 网友')

  const drawPhoto = ({ url, width, height, caption }) =>
    make('figure', {}, make('img', { src: url, width, height, alt: '照片' }), make('figcaption', {}, caption))

  function drawPost(post) {
    const facts = [new Date(post.created_at).toLocaleDateString('zh-CN', DAY), post.chars + ' 字', post.topic]
    document.title = post.title
    $('post').lang = post.lang
    fill('author', faceOf(post.author), make('b.cut', {}, post.author.name), aiMark(post))
    fill(
      'post',
      make('h1', {}, post.title),
      make('small', {}, facts.filter(Boolean).join(' · ')),
      ...post.body.split(/\\n+/).map((paragraph) => make('p', {}, paragraph)),
      ...post.photos.map(drawPhoto),
      make('small', {}, post.ai_notice),
    )
  }

  /** One comment, with all its answers under it. */
  function drawThread(comment, all, parent) {
    const { id, author } = comment
    const answer = { ariaLabel: '回复 ' + author.name, onclick: () => replyTo(comment) }
    const head = make('div.line', {}, make('small.cut', {}, author.name), aiMark(comment))
    if (inApp()) head.append(make('button.plain', answer, '回复'))
    const to = parent && parent.parent_id && make('small', {}, '回复 ' + parent.author.name + '：')
    const words = make('div.rest', {}, head, make('p', {}, to, comment.body))
    const row = make('div.comment.line' + (parent ? '.answer' : ''), { id: 'c-' + id }, faceOf(author), words)
    return [row].concat(...all.filter((other) => other.parent_id === id).map((other) => drawThread(other, all, comment)))
  }

  function drawComments(all, coming) {
    const rows = [].concat(...all.filter((comment) => !comment.parent_id).map((comment) => drawThread(comment, all)))
    const last = coming ? 'AI 网友赶来中…' : !all.length && '还没有人说话，你先来。'
    fill('talk', make('h2', {}, '评论 ' + all.length), ...rows, last && make('div.middle', {}, last))
  }
`

/** What the reader does. */
const DOING = `
  const postId = location.pathname.split('/').pop()
  const POST = '/api/writing/posts/' + postId
  const UNSENT = 'unsent ' + postId
  const LOOK_AGAIN_MS = 1500
  const MOST_MISSES = 5

  let post = null
  /** The comment that the next words answer. */
  let answering = null
  /** Comments that could not be sent. The app's bar has let go of them, so they wait here. */
  let unsent = []
  /** The ids of unanswered comments, by their words. These may have arrived: the server has to know them again. */
  const ids = {}
  /** What the hearts show. */
  let marks = {}
  let wentToSignIn = false
  let drawn = ''
  let lookAgain
  let misses = 0
  /** For each heart the last tap on it. */
  const taps = {}

  function markAnswered() {
    const id = answering && 'c-' + answering.id
    for (const row of $('talk').children) row.classList.toggle('answered', row.id === id)
  }

  function replyTo(comment) {
    answering = comment
    markAnswered()
    tell({ type: 'reply', name: comment ? comment.author.name : '' })
  }

  function lookLater(wanted) {
    clearTimeout(lookAgain)
    if (wanted) lookAgain = setTimeout(loadTalk, LOOK_AGAIN_MS)
  }

  const loadTalk = newestOnly(
    '/api/w/talk/' + postId,
    ({ card: { liked, likes, ai_likes, faved, favs, coming }, comments }) => {
      marks = { like: liked, fav: faved }
      tell({ type: 'counts', liked, likes, ai_likes, faved, favs, comments: comments.length })
      const next = JSON.stringify([comments, coming, inApp()])
      if (next !== drawn) drawComments(comments, coming)
      drawn = next
      markAnswered()
      misses = 0
      lookLater(coming)
    },
    // Tries again: readers who don't see their own like or comment would press once more, and undo or repeat it.
    (error) => (drawn ? lookLater(++misses <= MOST_MISSES) : fill('talk', failure(error, loadTalk))),
  )

  const loadPost = newestOnly(
    POST,
    (answer) => {
      post = answer.post
      drawPost(post)
      loadTalk()
      if (token) ask(POST + '/read', {}).catch(() => {})
    },
    (error) => fill('post', failure(error, loadPost)),
  )

  function closeNote() {
    unsent = []
    fill('note')
  }

  function note(words, action) {
    const kept = unsent.map((comment) => {
      const oninput = (event) => (comment.body = event.target.value)
      return make('textarea', { value: comment.body, rows: 2, ariaLabel: '没发出去的话', oninput })
    })
    const close = make('button.plain', { ariaLabel: '关上', onclick: closeNote }, '✕')
    fill('note', make('div.rest', {}, words, ...kept), action, close)
  }

  function sendUnsent() {
    const waiting = unsent.filter(({ body }) => body.trim())
    closeNote()
    waiting.forEach(deliver)
  }

  const offerUnsent = (words) => note(words, unsent.length > 0 && button('', '再发', sendUnsent))

  function signIn() {
    wentToSignIn = true
    tell({ type: 'open_me' })
  }

  /** Begins at once: what still waited for another deed's answer would be lost when the reader steps back. */
  function asMember(deed, step, keep = () => {}) {
    if (!token) {
      keep()
      return note('登录以后才能' + deed + '。', button('', '去登录', signIn))
    }
    const failed = (error) => {
      keep()
      offerUnsent('没' + deed + '上：' + wordsOf(error))
    }
    if (!unsent.length) closeNote()
    return step().catch(failed)
  }

  function send(text) {
    const parent_id = answering && answering.id
    // Said anew, instead of with the note's button.
    if (unsent.some((one) => one.body === text && one.parent_id === parent_id)) return sendUnsent()
    deliver({ body: text, parent_id })
  }

  function deliver({ body, parent_id }) {
    const key = parent_id + ' ' + body
    async function step() {
      ids[key] = ids[key] || Date.now() + '-' + Math.random()
      const { comment } = await ask(POST + '/comments', { body, parent_id, op_id: ids[key] })
      delete ids[key]
      if (answering && answering.id === parent_id) replyTo(null)
      await loadTalk()
      const row = $('c-' + comment.id)
      if (row) row.scrollIntoView({ behavior: 'smooth', block: 'center' })
    }
    asMember('评论', step, () => unsent.push({ body, parent_id }))
  }

  /**
   * Says which way the heart turns: behind a lost answer, a mere change would take the like back. Taps on one heart
   * go one after another, so that two quick ones end where they should.
   */
  function mark(deed, kind) {
    async function step() {
      const on = !marks[kind]
      await ask(POST + '/' + kind, { on })
      marks[kind] = on
      loadTalk()
    }
    taps[kind] = Promise.resolve(taps[kind]).then(() => asMember(deed, step))
  }
  const ACTS = {
    like: () => mark('点赞', 'like'),
    fav: () => mark('收藏', 'fav'),
    cm: () => $('talk').scrollIntoView({ behavior: 'smooth' }),
    share: () => post && tell({ type: 'share', text: '《' + post.title + '》' + post.author.name + '\\n' + post.share_url }),
    unreply: () => replyTo(null),
  }
  window.__lanheAct = (act) => ACTS[act]()
  window.__lanheSend = send
  $('back').onclick = () => (inApp() ? tell({ type: 'back' }) : location.assign('/j/w'))

  /** On a phone a page gets the new token only by loading again. */
  function backFromSigningIn() {
    wentToSignIn = false
    if (token) return unsent.length ? offerUnsent('刚才的话还在：') : closeNote()
    sessionStorage.setItem(UNSENT, JSON.stringify({ unsent, answering }))
    location.reload()
  }

  const left = JSON.parse(sessionStorage.getItem(UNSENT)) || { unsent: [], answering: null }
  sessionStorage.removeItem(UNSENT)
  unsent = left.unsent
  if (unsent.length) offerUnsent('刚才的话还在：')
  // Also called with null: the app's bar may still show whom a reply was meant for before this page loaded.
  replyTo(left.answering)
  keepFresh(() => {
    if (wentToSignIn) backFromSigningIn()
    if (post) loadTalk()
    else loadPost()
  })
`

export const READING_PAGE: Page = {
  title: '大家在写',
  style: SQUARE_STYLE + STYLE,
  body: `<header id="top" class="line">
      <button id="back" class="plain" aria-label="返回"></button><div id="author" class="line rest"></div>
    </header>
    <article id="post"><div class="middle">正在打开…</div></article>
    <section id="talk" aria-label="评论"></section>
    <div id="note" class="line" role="status"></div>`,
  script: SQUARE_TOOLS + DRAWING + DOING,
}
