import { dishOf } from './menu'

/** One review as the public reads it. */
export interface Review {
  id: string
  name: string
  kind: string
  order_day: string
  stars: number
  verified: boolean
  text: string
  photos: { thumb: string; url: string; w: number; h: number }[]
  featured: boolean
  reply: string
  likes: number
  /** Names, for reading; `dish_ids` finds them. */
  dishes: string[]
  dish_ids: string[]
  created_at: string
}

const photoOf = (id: string) => ({
  thumb: `/media/dishes/${id}.jpg`,
  url: `/media/dishes/${id}.jpg`,
  w: 1000,
  h: 820,
})

type Told = Pick<Review, 'name' | 'stars' | 'text'> &
  Partial<Pick<Review, 'kind' | 'reply' | 'likes' | 'featured'>> & { ate: string[]; photos?: string[]; daysAgo: number }

const told: Told[] = [
  {
    name: '阿古拉',
    stars: 5,
    text: '奶皮子盖在肉上，第一口以为是甜品，第二口就停不下来了。',
    ate: ['burger_naipi', 'milk_tea'],
    photos: ['burger_naipi', 'milk_tea'],
    reply: '奶皮每天早上熬一锅，来早一点更厚。',
    likes: 18,
    featured: true,
    daysAgo: 1,
  },
  {
    name: '小满',
    stars: 4,
    text: '薯条是真的现切的，等了七分钟，值。',
    ate: ['fries_wuchuan', 'burger_naipi'],
    likes: 6,
    daysAgo: 2,
  },
  {
    name: '',
    stars: 5,
    text: '带我妈来的，她说和小时候在牧区吃的一个味。',
    ate: ['shouba', 'milk_tea'],
    likes: 31,
    reply: '替我们谢谢阿姨。',
    daysAgo: 3,
  },
  {
    name: '老周',
    stars: 5,
    text: '五串不够，又加了一份。微辣刚好。',
    ate: ['chuanr', 'beer'],
    photos: ['chuanr'],
    likes: 9,
    daysAgo: 3,
  },
  {
    name: '其其格',
    stars: 4,
    text: '羊排焖得很透，老人也咬得动。要是再多两根就好了。',
    ate: ['lamb_rib', 'bing_plain'],
    photos: ['lamb_rib', 'bing_plain'],
    likes: 12,
    daysAgo: 5,
  },
  {
    name: '榴莲本莲',
    stars: 5,
    text: '专门为这个饼来的。',
    ate: ['bing_durian'],
    photos: ['bing_durian'],
    likes: 4,
    daysAgo: 6,
  },
  {
    name: '晚班的小林',
    stars: 3,
    text: '外卖送到有点凉了，味道没问题。',
    kind: '外卖',
    ate: ['burger_classic', 'milk_hot'],
    reply: '换了保温箱，下次您再试试。',
    likes: 2,
    daysAgo: 8,
  },
  {
    name: '宝音',
    stars: 5,
    text: '骨髓舀出来抹在拉丝饼上，别说是我教的。',
    ate: ['bone_marrow', 'bing_plain'],
    photos: ['bone_marrow'],
    likes: 22,
    daysAgo: 9,
  },
  {
    name: '喝奶茶的猫',
    stars: 5,
    text: '咸的！第一次喝吓一跳，现在每周都来。',
    ate: ['milk_tea', 'guotiao'],
    photos: ['milk_tea', 'guotiao'],
    likes: 15,
    daysAgo: 12,
  },
  {
    name: '减脂第三周',
    stars: 4,
    text: '沙拉里的奶豆腐很顶饿。',
    ate: ['salad'],
    photos: ['salad'],
    likes: 3,
    daysAgo: 14,
  },
]

const DAY_MS = 86_400_000

export const reviewsAt = (now: number): Review[] =>
  told.map(({ ate, photos = [], daysAgo, kind = '堂食', reply = '', likes = 0, featured = false, ...rest }, index) => {
    const created = new Date(now - daysAgo * DAY_MS - index * 1000).toISOString()
    return {
      ...rest,
      id: `rv${index + 1}`,
      kind,
      reply,
      likes,
      featured,
      verified: true,
      photos: photos.map(photoOf),
      dishes: ate.map((id) => dishOf(id)?.name ?? id),
      dish_ids: ate,
      order_day: created.slice(0, 10),
      created_at: created,
    }
  })
