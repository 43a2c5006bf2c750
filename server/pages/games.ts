import type { Page } from './page'

// Two small games with one rule: tap what the slip asks for, in its order.

type Recipes = Record<string, string[]>

const BOARD = `
  <p id="who"><small>&nbsp;</small></p>
  <section class="card" aria-live="polite"><h2 id="dish"></h2><p id="slip"></p><small id="score"></small></section>
  <div id="pantry" class="pantry"></div>`

const play = (recipes: Recipes) => `
  const recipes = Object.entries(${JSON.stringify(recipes)})
  let served = 0
  let step = 0
  const recipe = () => recipes[served % recipes.length]
  function draw(remark) {
    const [dish, parts] = recipe()
    $('dish').textContent = dish
    $('slip').textContent = parts.map((part, at) => (at < step ? '✓' : part)).join(' → ')
    $('score').textContent = '做好了 ' + served + ' 份' + (remark || '')
  }
  function take(part) {
    const parts = recipe()[1]
    const right = part === parts[step]
    step = right ? step + 1 : 0
    if (step === parts.length) {
      served++
      step = 0
    }
    draw(right ? '' : ' · 拿错啦，这份重来')
  }
  for (const part of [...new Set([].concat(...recipes.map(([, parts]) => parts)))].sort()) {
    $('pantry').append(Object.assign(document.createElement('button'), { textContent: part, onclick: () => take(part) }))
  }
  draw()
  const greet = (name) => ($('who').firstChild.textContent = '今天掌勺：' + name)
  if (token) ask('/api/me').then((me) => greet(me.name), () => greet('路过的街坊'))
  else greet('路过的街坊')
`

export const BURGERS: Page = {
  title: 'zad',
  body: `<h1>叠汉堡</h1>${BOARD}<p><a href="/m?from=g">看饿了，去点一个真的 ›</a></p>`,
  script: play({
    牛肉堡: ['🍞 面包', '🥩 牛肉', '🥬 生菜', '🍞 面包'],
    奶酪堡: ['🍞 面包', '🥩 牛肉', '🧀 奶酪', '🧅 洋葱', '🍞 面包'],
    素堡: ['🍞 面包', '🍅 番茄', '🥬 生菜', '🧀 奶酪', '🍞 面包'],
  }),
}

/** Fills the whole screen, and asks the app for everything that a page may ask. */
export const prepPage = (phone: string): Page => ({
  title: '豆卷备菜',
  body: `
    <div class="row"><h1>豆卷备菜</h1><button id="toRules">玩法</button><button id="close">退出</button></div>
    <section id="rules" class="card" hidden>
      <h2>怎么玩</h2><p>照着单子，按顺序点食材。点错了，这一份从头来。</p><button id="toGame">知道了</button>
    </section>
    <div id="game">${BOARD}
      <div class="row">
        <button id="picture">晒成绩</button><button id="words">叫上朋友</button>
        <button id="menu">去点餐</button><button id="call">给店里打电话</button>
      </div>
    </div>`,
  script: `${play({
    羊肉烧麦: ['🌾 面粉', '🥩 羊肉', '🧅 洋葱'],
    咸奶茶: ['🍵 砖茶', '🥛 牛奶', '🧂 盐'],
    手把肉: ['🥩 羊肉', '🧂 盐', '🧅 洋葱'],
  })}
    function showRules(shown) {
      $('rules').hidden = !shown
      $('game').hidden = shown
    }
    window.__lanheBack = () => {
      const wasOpen = !$('rules').hidden
      showRules(false)
      return wasOpen
    }
    const boast = () => '我在岚禾帮豆卷备了 ' + served + ' 份菜'
    function picture() {
      const canvas = Object.assign(document.createElement('canvas'), { width: 720, height: 480 })
      const pen = Object.assign(canvas.getContext('2d'), { fillStyle: '#0F3D2E', font: 'bold 44px sans-serif' })
      pen.fillRect(0, 0, 720, 480)
      Object.assign(pen, { fillStyle: '#DCC7A6', textAlign: 'center' }).fillText(boast(), 360, 256)
      return canvas.toDataURL('image/jpeg')
    }
    $('toRules').onclick = () => showRules(true)
    $('toGame').onclick = () => showRules(false)
    for (const [id, offered, message] of [
      ['close', window.LANHE_APP_FULL, () => ({ type: 'close' })],
      ['picture', window.LANHE_APP_SHAREIMG, () => ({ type: 'share_image', data: picture() })],
      ['words', window.LANHE_APP_OPEN, () => ({ type: 'share', text: boast() + '，你也来试试。' })],
      ['menu', window.LANHE_APP_GO, () => ({ type: 'go', to: 'menu' })],
      ['call', window.LANHE_APP_OPEN, () => ({ type: 'open', url: 'tel:${phone}' })],
    ]) {
      Object.assign($(id), { hidden: !offered, onclick: () => tell(message()) })
    }`,
})
