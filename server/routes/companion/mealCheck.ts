import { crc32 } from 'node:zlib'
import type { FastifyInstance } from 'fastify'
import { sumFoods } from '@/companion/coach/rules/foods'
import type { MealEstimate } from '@/companion/coach/rules/record'
import { numberOf, textOf } from '@/lib/shape'
import { bodyOf, Refusal } from '../../http'
import type { World } from '../../world'

const PLATES = [
  ['lamb', 'salad'],
  ['rice', 'chicken', 'veg'],
  ['noodle', 'egg'],
  ['burger', 'fries'],
  ['jiaozi'],
  ['rice', 'fish'],
]

/** How a JPEG and a PNG begin in base64. */
const PICTURE = /^(?:\/9j\/|iVBORw0KGgo)/

function tipFor({ kcal, protein }: MealEstimate, leftKcal: number | null): string {
  if (leftKcal !== null && kcal > leftKcal) return '这顿比今天剩下的多一些，主人饭后散散步就好。'
  return protein >= 25 ? '蛋白质很足，主人慢慢吃。' : '再加个鸡蛋或一杯牛奶，主人会更顶饱。'
}

export function addMealCheck(app: FastifyInstance, world: World) {
  world.say('This server knows no food: each photo stands for a few common dishes, the same one always for the same')

  app.post('/api/doujuan/meal-check', async (request) => {
    const body = bodyOf(request)
    const image = textOf(body.image)
    if (!image) throw new Refusal(400, '没有照片')
    if (!PICTURE.test(image)) return { ok: false }
    const meal = sumFoods(PLATES[crc32(image) % PLATES.length] ?? [])
    return { ok: true, ...meal, tip: tipFor(meal, numberOf(body.left_kcal)) }
  })
}
