import type { DineMode } from '@/constants/dineMode'

// What the companion says when nothing has to be looked up. The first pattern that fits counts.

export const PAGES: [RegExp, string, string][] = [
  [/会员卡|充值|储值|余额/, 'MemberCard', '会员卡在这儿。'],
  [/取餐|我的单|好了没|到哪了/, 'Pickup', '带你去看取餐进度。'],
  [/(看|打开|翻).{0,3}(菜单|菜谱)|看图点/, 'Menu', '菜单给你翻开了。'],
  [/晒单|评价/, 'Checkin', '吃得好就晒一张。'],
  [/直播|看看店里|后厨/, 'Live', '走，看看店里。'],
]

export const MODES: [RegExp, DineMode, string][] = [
  [/外卖|送到(我)?(家|公司|这)|送上门/, 'delivery', '那就送过去，地址在下单时填。'],
  [/打包|带走|外带/, 'takeout', '好，给你打包。'],
  [/次日达|寄(到|给|回)|快递/, 'shipping', '能寄的都是真空包装，第二天到。'],
  [/店里吃|堂食|在这(儿)?吃/, 'dine_in', '好，店里吃，热乎。'],
]

export const SMALL_TALK: [RegExp, string[]][] = [
  [/你是谁|你叫什么|你叫啥/, ['我是豆卷，一头小骆驼。', '会点菜，也会听你说话。']],
  [/谢谢|多谢|辛苦/, ['客气啥。', '吃好了再来找我。']],
  [/累|困|烦|难过|不开心|难受/, ['我在呢。', '先喝口热的，慢慢跟我说。']],
  [/晚安|睡了/, ['晚安。', '草原上的灯也关了。']],
  [/再见|拜拜|走了/, ['慢走，回头见。']],
  [/你好|您好|在吗|嗨|哈喽|早上好|晚上好/, ['在呢。', '今天想吃点啥？']],
  [/牧场|门店|几点开门|营业|地址|停车/, ['这个我不敢乱说。', '店里的人清楚，你问问他们。']],
]

export const NO_IDEA = ['这个我答不上来。', '吃的喝的，你尽管问我。']
