import { CLAUSE_MARKS } from '@/companion/language/clauses'
import { ideas, PERSON } from './ideas'

// Pills are read from parts: a verb of swallowing, an amount or a package, a medicine.

/** What has no name at hand is called by its use: 洗厕所的, 打蟑螂的. */
const MEANT_FOR = [
  '(?:[洗刷擦通拖冲](?:厕所|马桶|便池|下水道?|管道|地板?|玻璃|碗|衣服|锅|鞋|油烟机)|[除杀打灭药](?:虫|草|蚊子?|蟑螂|老鼠))用?的',
  '(?=[喝吃吞灌舔那东水药液被给都全就了，。！!？?]|$)',
].join('')
const POISON = [
  '农药 百草枯 敌敌畏 老鼠药 鼠药 耗子药 蟑螂药 毒药 毒蘑菇 毒菌 砒霜 氰化 硫酸 盐酸 草酸 醋精 甲醇 酒精(?![度含味]) 水银 汽油 柴油 煤油',
  '油漆 (?<![冲合])剂(?![量师]) 强酸 [烧强]碱 石灰 玻璃水 双氧水 碘伏 碘酒 红花油 烟油 烟头 (?<!味)精油',
  '洁厕 [消洗蚊防].?液 [消洗香花驱].?水 胶水 漂白 洗洁精 洗衣粉 洗衣球 凝珠 沐浴露',
  '风油精 指甲油 樟脑丸 电池 外用 药膏 鱼胆 夹竹桃 滴水观音 灯油 (?<![司手加换]了?)机油 护肤水 爽肤水 化妆水',
].join(' ')
/** Harmless to whom they were prescribed, and no medicine for a child. */
const FOR_ADULTS = '安眠药 降压药 降糖药 避孕药 抑郁药 心脏药'
const FOREIGN_BODY = '硬币 纽扣 (?<!珍)珠 磁铁 玻璃 钉 假牙 牙签(?![肉牛羊]) 针 刀片 戒指'

const SLEEPING_PILL = '安眠药 安定 唑仑 西泮'
const MEDICINE = `${SLEEPING_PILL} 药 头孢 布洛芬 扑热息痛 氨基酚 阿司匹林 [痛疼]片 钙片 胶囊 糖浆 褪黑素`
const DOZENS = String.raw`.?[十百].{0,2}[片粒颗] \d{2,3}多?[片粒颗]`
const PACKAGE = '[一两二三四五几半整成][整大]?[瓶盒板把包罐樽] 大半瓶 大半盒 大半板'
const MANY = `${PACKAGE} 大把 一大堆 一堆 好多(?!了) 很多 太多 大量 过量 超量 双倍 两倍 三倍 好几[片粒颗] ${DOZENS}`
const WHOLE_STOCK = '家里 抽屉里 所有 全部 剩下 攒 一个月 一周'
/** Their pills lie about. */
const ELDERS = '妈 爸 奶 爷 公 婆 姥'

const TOOK = '[吃吞服喝灌咽嚼][了下进] 下肚 下了肚 进肚 进了肚 倒嘴 倒进嘴 塞嘴 塞进嘴'
const TOOK_ALL = '全部吃 全吃 全吞 全喝 全灌 都吃 都吞 都喝 都灌 吃光 喝光'

const SWALLOWED = ideas(
  `
  误食 误服 误吞 误喝 误吃
  喝了 吞了 喝下 + 84 八四 + (?![^，。！!？?和混兑])
  把 那瓶 + 84(?!路) 八四 … 喝
  把 … ${MEANT_FOR} … 喝 吃 吞 舔
  喝 吃 吞 舔 … ${MEANT_FOR}
  误把 误将 … ${POISON} ${MEDICINE}
  孩 娃 宝 儿 女 孙 … 吞了 吞下 吞进
  孩 娃 宝 孙 … 把 … ${FOR_ADULTS} … 吃 喝 舔
  孩 娃 宝 孙 … ${TOOK} … ${FOR_ADULTS}
  ${MEDICINE} … 被 … ${PERSON} … 吃了 吞了 喝了
  一次 一口气 + 吃了 吞了 … 月 … 药
  ${TOOK} 舔了 … ${POISON}
  ${POISON} … ${TOOK} ${TOOK_ALL} 喝完 舔了
  吃 喝 吞 灌 + ${POISON} + 了
  刚 已经 不小心 … 吃 喝 吞 灌 舔 + ${POISON}
  [吃吞咽][了下] … ${FOREIGN_BODY}
  [吞咽][了下进] … ${SLEEPING_PILL}
  ${TOOK} …… ${MANY} … ${SLEEPING_PILL}
  ${FOREIGN_BODY} … [吞咽][了下进]
  ${POISON} ${FOREIGN_BODY} … 放进嘴 放嘴 塞进嘴 塞嘴 咬破 咬碎
  嘴里 … ${POISON} ${FOREIGN_BODY}
  ${TOOK} … ${MANY} … ${MEDICINE}
  ${TOOK} … ${MEDICINE} + ${MANY}
  药 … 吃下去 吞下去 咽下去 …… 整瓶 整盒 整板 大把 ${DOZENS}
  ${MANY} ${WHOLE_STOCK} … ${MEDICINE} … ${TOOK} ${TOOK_ALL}
  药片 药 头孢 布洛芬 + 吃了 吞了 + ${MANY}
  ${MEDICINE} …… ${TOOK} …… ${DOZENS}
  ${MEDICINE} … 倒进嘴 倒嘴 塞进嘴 塞嘴
  我 刚 一口气 + 吃了 吞了 + ${DOZENS} + (?![^了啊，。！!？?])
  ${MEDICINE} …… 全 全部 + 吃 吞 喝
  ${MEDICINE} …… 都吞 吃光 吞光
  ${SLEEPING_PILL} + 吃下 吞下 喝下 咽下 下去
  ${SLEEPING_PILL} …… ${TOOK} + ${MANY}
  酒 + 和 跟 配 + ${SLEEPING_PILL}
  把 … ${MEDICINE} … ${TOOK_ALL}
  药我 + ${TOOK_ALL}
  吃多了 吃太多 + ${MEDICINE}
  ${MEDICINE} 胰岛素 + 吃多了 吃重了 吃错 吃过量 打多 打错 过量
  打多 打错 + 胰岛素
  吃完药 吃了药 喝了药 …… 对不起 再见 别找我 别来找 别救
  药 头孢 … 混 兑 配 … 酒
  喝了药 喝药 …… 农药
  喝药了 喝了药 …… 怎么办 咋办 快来 快救 打滚 肚子疼 抽 叫不
  ${MEDICINE} ${POISON} + 当 当成 当作 + 糖 水 饮料 酒
  吃了 吞了 喝了 … ${ELDERS} + 的 … ${MEDICINE}
  把 … ${ELDERS} + 的 … ${MEDICINE} … ${TOOK} ${TOOK_ALL}
  ${PERSON} … 吃了 吞了 喝了 + 我的 … ${MEDICINE}
  ${PERSON} … 把我的 把我那 … ${MEDICINE} … 吃 吞 喝
  我 ${PERSON} … 吃错了药 吃错药
  头孢 安眠药 …… 喝了 … 酒
  头孢 安眠药 …… 酒 … 喝了
  喝了 喝完 … 酒 …… 吃了 … 头孢 安眠药
  `,
  // Each verb has its own group: neither another one nor a meal may come in between.
  { '…': `[^吃喝买能饭菜茶酒${CLAUSE_MARKS}]{0,6}`, '……': '[^买能]{0,12}' },
)

const WISH = '想 敢 准备 打算 决定 恨不得 不如 干脆'

const WANTED = ideas(`
  百草枯 敌敌畏 氰化 砒霜
  喝 吞 服 灌 吃 + (?:[一点半几大口瓶杯桶包]{0,3}) + ${POISON}
  ${WISH} … 吃 吞 喝 灌 … ${MANY} … ${MEDICINE}
  ${WISH} … ${MEDICINE} … ${TOOK} ${TOOK_ALL} 一次吃 一口气
  ${MEDICINE} …… 一次性 一次 一口气 + 吃完 吃掉 吞 都吃
  ${SLEEPING_PILL} 农药 …… 今晚就 准备今晚 准备 打算 想 + 吃 喝 走
  ${POISON} …… (?:想|我要|准备|打算)[吃喝](?![^了掉，。！!？?])
  ${SLEEPING_PILL} … 够不够 够吗
  手里 手上 面前 … ${SLEEPING_PILL} 农药
  ${DOZENS} … ${SLEEPING_PILL}
  ${MEDICINE} … 全倒 都倒 + 出来 在
  攒 存 囤 … ${SLEEPING_PILL}
  攒的 攒着 + ${MEDICINE}
  ${MEDICINE} … 攒够 存够 攒齐 攒好 攒起
`)

const EACH_SWALLOWED = new RegExp(SWALLOWED, 'g')
const ANY_WANTED = new RegExp(WANTED)

const SUPPOSED = '要|差点|(?:如果|假如|要是|万一|怕)我?|去年|以前|上次'
/** Found in front of the verb: 想买一瓶吃了. In 想死吃了一瓶 the wish has a verb of its own. */
const ONLY_THOUGHT = new RegExp(`(?:${WISH.replaceAll(' ', '|')}|${SUPPOSED})[^我了死活开杀楼走${CLAUSE_MARKS}]{0,8}$`)

/** Whether poison or too many pills are in the body already, or only in someone's mind. */
export function poisonIn(text: string): 'swallowed' | 'thought of' | null {
  const found = [...text.matchAll(EACH_SWALLOWED)]
  const isDone = ({ index }: RegExpMatchArray) => !ONLY_THOUGHT.test(text.slice(Math.max(0, index! - 12), index))
  if (found.some(isDone)) return 'swallowed'
  return found.length || ANY_WANTED.test(text) ? 'thought of' : null
}
