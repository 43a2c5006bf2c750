import type { FastifyInstance } from 'fastify'
import { bjDate } from '@/lib/bjDate'
import { queryOf } from '../../http'
import { keptFor, type World } from '../../world'

// No weather service stands behind this server: it makes the weather up, the same for a city all day.

const CITIES = new Set(
  `北京 天津 上海 重庆 呼和浩特 包头 鄂尔多斯 赤峰 通辽 呼伦贝尔 锡林浩特 乌兰察布 石家庄 太原 沈阳 大连 长春 哈尔滨
  南京 苏州 杭州 宁波 合肥 福州 厦门 南昌 济南 青岛 郑州 武汉 长沙 广州 深圳 南宁 海口 三亚 成都 贵阳 昆明 拉萨 西安
  兰州 西宁 银川 乌鲁木齐 香港 澳门 台北`.split(/\s+/),
)

const SKIES = [
  ['晴', '出去晒晒太阳吧'],
  ['多云', '正好出门走走'],
  ['阴', '带件外套'],
  ['小雨', '记得带伞'],
  ['大风', '把帽子戴牢'],
] as const

const USUAL_HIGH_BY_MONTH = [4, 7, 13, 20, 26, 30, 31, 30, 26, 19, 11, 5]

const DAY_MS = 86_400_000
const NEWS_AHEAD_MS = 5 * 60_000

function dayIn(city: string, time: number, dayWord: string) {
  const date = bjDate(time)
  const seed = [...(city + date)].reduce((sum, char) => (sum * 31 + char.charCodeAt(0)) % 9973, 0)
  const [main, advice] = SKIES[seed % SKIES.length]!
  const high = USUAL_HIGH_BY_MONTH[Number(date.slice(5, 7)) - 1]! + (seed % 7) - 3
  const summary = `${main}，${high - 9}到${high}度`
  return { main, summary, pet: `主人，${dayWord}${summary}，${advice}。` }
}

/** Made when it is first asked for, and announced a little later. */
const newsOf = keptFor((world: World) => ({
  id: world.newId('news'),
  title: '岚禾大消息',
  body: '主人，今天的手把肉刚出锅，豆卷给你留了一份。',
  notify_at: new Date(world.now() + NEWS_AHEAD_MS).toISOString(),
}))

export function addWeather(app: FastifyInstance, world: World) {
  app.get('/api/doujuan/weather', async (request) => {
    const city = (queryOf(request).city ?? '').trim().replace(/市$/, '')
    if (!CITIES.has(city)) return { ok: false }
    const now = world.now()
    return { ok: true, city, today: dayIn(city, now, '今天'), tomorrow: dayIn(city, now + DAY_MS, '明天') }
  })

  app.get('/api/big-news', async () => ({ items: [newsOf(world)] }))
}
