import { resolve } from 'node:path'
import files from '@fastify/static'
import type { FastifyInstance } from 'fastify'

const OWN_FILES = 'server/seed/gallery'
const OWN_PATH = '/media/gallery/'

const dish = (sku: string, name: string, title: string) => ({
  file: `岚禾 ${name}.jpg`,
  title,
  type: 'image',
  url: `/media/dishes/${sku}.jpg`,
  sku,
})

const ITEMS = [
  dish('lamb_rib', '炭烤羊排', '炭烤羊排，刚离火'),
  { file: '岚禾 一桌菜.mp4', title: '岚禾的一桌菜', type: 'video', url: `${OWN_PATH}table.mp4` },
  { file: '岚禾 豆卷.jpg', title: '豆卷在店里等你', type: 'image', url: `${OWN_PATH}doujuan.jpg` },
  dish('burger_naipi', '奶皮堡', '奶皮堡，厚厚一层'),
  dish('chuanr', '羊肉串', '羊肉串，三瘦一肥'),
  dish('milk_tea', '咸奶茶', '咸奶茶，撒一把炒米'),
  dish('bing_pineapple', '菠萝拉丝饼', '菠萝拉丝饼'),
  dish('bone_marrow', '炭烤牛骨髓', '炭烤牛骨髓'),
  dish('salad', '奶豆腐沙拉', '奶豆腐沙拉'),
  dish('guotiao', '黄油果条', '黄油果条，配奶茶'),
  // The staff's trial uploads are in the list too; the app leaves them out.
  dish('milk_hot', '热牛奶', '上传测试'),
]

export function addGallery(app: FastifyInstance) {
  app.get('/api/gallery', async () => ({ items: ITEMS }))

  // This also answers for a part of a file, which a player asks for when it seeks.
  void app.register(files, { root: resolve(OWN_FILES), prefix: OWN_PATH, decorateReply: false, maxAge: '1d' })
}
