import { bjDate } from '@/lib/bjDate'
import { dishOf } from './menu'
import { partsOf, type Shot } from './shots'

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

export const SEED_PHOTO_PATH = '/media/guests'

/** What the restaurant had sold before this server started. */
export const EARLIER_ORDERS = 1268

function photoOf(shot: Shot) {
  const { w, h } = partsOf(shot)
  return { thumb: `${SEED_PHOTO_PATH}/${shot}-small.jpg`, url: `${SEED_PHOTO_PATH}/${shot}.jpg`, w, h }
}

type Told = Pick<Review, 'name' | 'stars' | 'text'> &
  Partial<Pick<Review, 'kind' | 'reply' | 'likes' | 'featured'>> & { ate: string[]; photos?: Shot[] }

/** Newest first. */
const told: Told[] = [
  {
    name: '阿古拉',
    stars: 5,
    text: '奶皮子盖在肉上，第一口以为是甜品，第二口就停不下来了。',
    ate: ['burger_naipi', 'milk_tea'],
    photos: ['burger_naipi-tall', 'milk_tea-square'],
    reply: '奶皮每天早上熬一锅，来早一点更厚。',
    likes: 18,
    featured: true,
  },
  {
    name: '小满',
    stars: 4,
    text: '薯条是真的现切的，等了七分钟，值。',
    ate: ['fries_wuchuan', 'burger_naipi'],
    likes: 6,
  },
  {
    name: '牧民3306',
    stars: 5,
    text: '带我妈来的，她说和小时候在牧区吃的一个味。',
    ate: ['shouba', 'milk_tea'],
    reply: '替我们谢谢阿姨。',
    likes: 31,
  },
  {
    name: '老周',
    stars: 5,
    text: '五串不够，又加了一份。微辣刚好。',
    ate: ['chuanr', 'beer'],
    photos: ['chuanr-flat'],
    likes: 9,
  },
  {
    name: '其其格',
    stars: 4,
    text: '羊排焖得很透，老人也咬得动。要是再多两根就好了。',
    ate: ['lamb_rib', 'bing_plain'],
    photos: ['lamb_rib-wide', 'bing_plain-wide'],
    likes: 12,
  },
  {
    name: '榴莲本莲',
    stars: 5,
    text: '专门为这个饼来的。',
    kind: '打包',
    ate: ['bing_durian'],
    photos: ['bing_durian-square'],
    likes: 4,
  },
  {
    name: '晚班的小林',
    stars: 3,
    text: '外卖送到有点凉了，味道没问题。',
    kind: '外卖',
    ate: ['burger_classic', 'milk_hot'],
    reply: '换了保温箱，下次您再试试。',
    likes: 2,
  },
  {
    name: '宝音',
    stars: 5,
    text: '骨髓舀出来抹在拉丝饼上，别说是我教的。',
    ate: ['bone_marrow', 'bing_plain'],
    photos: ['bone_marrow-tall', 'bone_marrow-wide', 'bing_plain-wide'],
    likes: 22,
    featured: true,
  },
  {
    name: '喝奶茶的猫',
    stars: 5,
    text: '咸的！第一次喝吓一跳，现在每周都来。',
    ate: ['milk_tea', 'guotiao'],
    photos: ['milk_tea-square', 'guotiao-square'],
    likes: 15,
  },
  { name: '减脂第三周', stars: 4, text: '沙拉里的奶豆腐很顶饿。', ate: ['salad'], photos: ['salad-tall'], likes: 3 },
  {
    name: '骑车路过',
    stars: 5,
    text: '骑了四十公里，这杯冰牛奶救了我。',
    kind: '打包',
    ate: ['milk_ice'],
    photos: ['milk_ice-story'],
    reply: '门口有打气筒，随便用。',
    likes: 11,
  },
  {
    name: '糖糖爸',
    stars: 5,
    text: '孩子平时不碰羊肉，这个自己吃了大半个，还问明天来不来。',
    ate: ['burger_lamb', 'fries_naipi'],
    photos: ['burger_lamb-square'],
    likes: 14,
  },
  {
    name: '不吃香菜',
    stars: 2,
    text: '备注了不要葱花，还是撒了一层，挑了半天。',
    kind: '外卖',
    ate: ['soup_lamb'],
    reply: '是我们看漏了，对不住。现在备注会用大字打在单子最上面。',
    likes: 8,
  },
  {
    name: '苇溪庄三号楼',
    stars: 5,
    text: '',
    kind: '打包',
    ate: ['bing_pineapple'],
    photos: ['bing_pineapple-flat'],
    likes: 1,
  },
  {
    name: '乌兰',
    stars: 5,
    text: '离家八年，第一次在北京喝到不放糖的奶茶。炒米是后放的，还脆着；果条掰开泡进去，等它吸饱了再捞。我坐在窗边喝完一整锅，给额吉打了个电话，她问我是不是感冒了，怎么鼻子囔囔的。',
    ate: ['guocha', 'guotiao'],
    reply: '锅一直温着，想家了就来。',
    likes: 57,
    featured: true,
  },
  {
    name: '大刘',
    stars: 4,
    text: '牛肉饼厚，汁多，吃的时候得往前探着点身子。',
    ate: ['burger_classic'],
    photos: ['burger_classic-tall'],
    likes: 5,
  },
  {
    name: '夜跑以后',
    stars: 5,
    text: '肥瘦是隔着穿的，孜然是整粒的。懂的都懂。',
    ate: ['chuanr', 'beef_chuan', 'beer'],
    photos: ['chuanr-story', 'chuanr-flat'],
    likes: 13,
  },
  {
    name: '周五不加班',
    stars: 4,
    text: '一个人吃不完，两个人抢着吃。',
    ate: ['lamb_rib', 'shaji'],
    photos: ['lamb_rib-square'],
    likes: 7,
  },
  {
    name: '小赵同学',
    stars: 3,
    text: '中午人多，等了二十多分钟。焖饭好吃，就是差点迟到。',
    ate: ['rice_lamb'],
    reply: '可以先跟豆卷说好几点到，来了就能端走。',
    likes: 10,
  },
  {
    name: '早起的图雅',
    stars: 5,
    text: '上面结着一层奶皮，端到工位还是烫的。',
    kind: '打包',
    ate: ['milk_hot', 'bing_plain'],
    photos: ['milk_hot-tall'],
    likes: 6,
  },
  {
    name: '面食脑袋',
    stars: 5,
    text: '一层一层撕着吃，撕到最后舍不得了。',
    ate: ['bing_plain'],
    photos: ['bing_plain-wide'],
    likes: 9,
  },
  {
    name: '安安',
    stars: 4,
    text: '莜面蘸羊肉汤很香，第一次吃的话记得问一下怎么蘸。',
    ate: ['youmian', 'soup_lamb'],
    likes: 4,
  },
  {
    name: '隔壁理发店',
    stars: 5,
    text: '店里四个人的午饭，一人一个，没有一个剩的。',
    kind: '外卖',
    ate: ['burger_lamb', 'burger_classic'],
    photos: ['burger_lamb-square', 'burger_classic-tall'],
    reply: '谢谢邻居，下回多给你们装点纸巾。',
    likes: 19,
    featured: true,
  },
  {
    name: '甜口星人',
    stars: 4,
    text: '菠萝烤过以后不酸了，饼边最好吃。',
    ate: ['bing_pineapple', 'milk_ice'],
    photos: ['bing_pineapple-flat', 'milk_ice-story'],
    likes: 3,
  },
  {
    name: '巴特尔',
    stars: 5,
    text: '肉只放了盐，这就对了。韭花酱是自己腌的。',
    ate: ['shouba'],
    reply: '让您吃出来了，每年八月腌一缸。',
    likes: 26,
  },
  {
    name: '第一次来',
    stars: 3,
    text: '骨髓对我来说有点腻，同桌的朋友倒是把我那根也吃了。',
    ate: ['bone_marrow', 'shaji'],
    photos: ['bone_marrow-wide'],
    likes: 2,
  },
  {
    name: '王阿姨',
    stars: 5,
    text: '果条不油，放到第二天也不硬。给孙子带了一袋。',
    kind: '打包',
    ate: ['guotiao'],
    photos: ['guotiao-square'],
    likes: 8,
  },
  {
    name: '雨天点外卖',
    stars: 4,
    text: '下着雨还提前到了，汤一点没洒。',
    kind: '外卖',
    ate: ['stew_beef', 'soup_lamb'],
    likes: 5,
  },
  {
    name: '健身房前台',
    stars: 5,
    text: '酱是分开装的，菜很脆，连吃三天了。',
    kind: '外卖',
    ate: ['salad'],
    photos: ['salad-tall'],
    likes: 4,
  },
  { name: '萨日娜', stars: 5, text: '沙葱这个季节居然还有，炒得很嫩。', ate: ['shacong', 'xianbing'], likes: 7 },
  {
    name: '室友不让带',
    stars: 4,
    text: '榴莲给得太足，只好在楼下吃完再上去。',
    kind: '打包',
    ate: ['bing_durian'],
    photos: ['bing_durian-square'],
    reply: '替我们跟室友说声抱歉。',
    likes: 21,
  },
  {
    name: '老陈',
    stars: 5,
    text: '给父亲过七十岁生日，羊排端上来他先拍了三张照。',
    ate: ['lamb_rib', 'chuanr', 'milk_tea'],
    photos: ['lamb_rib-square', 'chuanr-flat', 'milk_tea-square', 'lamb_rib-wide'],
    reply: '祝老爷子身体硬朗。',
    likes: 34,
    featured: true,
  },
  { name: '一口一个', stars: 4, text: '馅饼皮薄，咬之前先吹一吹，我替大家烫过了。', ate: ['xianbing'], likes: 12 },
  { name: '咖啡戒断中', stars: 4, text: '', ate: ['milk_tea'], photos: ['milk_tea-square'] },
  {
    name: '南方来的',
    stars: 4,
    text: '做好了膻的准备，结果一点也不。',
    ate: ['burger_lamb'],
    photos: ['burger_lamb-square'],
    likes: 6,
  },
  { name: '阿茹娜', stars: 5, text: '酸奶稠得勺子能立住，拌上炒米嘎吱嘎吱的。', ate: ['yogurt'], likes: 9 },
  {
    name: '周末带娃',
    stars: 3,
    text: '吃的都好，宝宝椅只有两把，等了一会儿。',
    ate: ['noodle_lamb', 'milk_hot'],
    photos: ['milk_hot-tall'],
    reply: '又添了三把，在进门右手边。',
    likes: 5,
  },
  {
    name: '出差回来',
    stars: 5,
    text: '牛肉干第二天就到了，越嚼越香，办公室半天分完。',
    kind: '次日达',
    ate: ['jerky', 'naidoufu'],
    likes: 3,
  },
  {
    name: '汉堡测评员',
    stars: 5,
    text: '奶皮流到手上也别擦，那是最好吃的一口。',
    ate: ['burger_naipi', 'fries_wuchuan'],
    photos: ['burger_naipi-flat'],
    likes: 16,
  },
  {
    name: '朝鲁',
    stars: 5,
    text: '炭火味是真的，站在门口就闻到了。',
    ate: ['chuanr'],
    photos: ['chuanr-story'],
    likes: 8,
  },
  {
    name: '慢慢吃',
    stars: 4,
    text: '焖面底下那层锅巴，建议单独上菜单。',
    ate: ['noodle_lamb'],
    reply: '后厨看见了，正在吵要不要。',
    likes: 17,
  },
  {
    name: '开业那天来的',
    stars: 5,
    text: '跟小骆驼说了两句话，菜就点好了。',
    ate: ['burger_classic', 'milk_ice'],
    photos: ['milk_ice-story', 'burger_classic-tall'],
    likes: 20,
  },
]

const BETWEEN_MS = 19 * 3_600_000

export const reviewsAt = (now: number): Review[] =>
  told.map(({ ate, photos = [], kind = '堂食', reply = '', likes = 0, featured = false, ...rest }, index) => {
    const created = new Date(now - (index + 1) * BETWEEN_MS).toISOString()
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
      order_day: bjDate(created),
      created_at: created,
    }
  })
