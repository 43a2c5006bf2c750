import { CLAUSE_MARKS } from '@/companion/language/clauses'
import { ideas, PERSON } from './ideas'

// Pills are read from parts: a verb of swallowing, an amount or a package, a medicine.

const POISON = [
  '农药 百草枯 敌敌畏 老?鼠药 耗子药 蟑螂药 毒药 毒蘑菇 毒菌 砒霜 氰化 [硫盐草]酸 醋精 甲醇 酒精(?![度含味]) 水银 [汽柴煤]油 油漆',
  '试剂 [除杀驱清干染].剂 洁厕 [消洗蚊防].液 [消洗香花驱].?水 胶水 漂白 洗洁精 洗衣[粉球] 凝珠 沐浴露',
  '风油精 指甲油 樟脑丸 电池 外用',
].join(' ')
const FOREIGN_BODY = '硬币 纽扣 (?<!珍)珠 磁铁 玻璃 钉子 假牙 别针 针 刀片 戒指'

const SLEEPING_PILL = '安眠药 安定 唑仑 西泮'
const MEDICINE = `${SLEEPING_PILL} 药 头孢 布洛芬 扑热息痛 氨基酚 阿司匹林 止[痛疼]片 钙片 胶囊 糖浆 褪黑素`
const DOZENS = String.raw`.?[十百].{0,2}[片粒颗] \d{2,3}多?[片粒颗]`
const PACKAGE = '[一两二三四五几半][整大]?[瓶盒板把包罐] 整[瓶盒板] 大半[瓶盒板]'
const MANY = `${PACKAGE} 大把 一大?堆 好多(?!了) 很多 太多 大量 [过超]量 [双两三]倍 好几[片粒颗] ${DOZENS}`
const WHOLE_STOCK = '家里 抽屉里 所有 全部 剩下 攒 一个月 一周'
/** Their pills lie about. */
const ELDERS = '[妈爸奶爷公婆姥]'

const TOOK = '[吃吞服喝灌咽嚼][了下进] 倒进?嘴 塞进?嘴'
const TOOK_ALL = '全部吃 [全都][吃吞喝灌] [吃喝]光'

const SWALLOWED = ideas(
  `
  误[食服吞喝]
  误[把将] … ${POISON} ${MEDICINE}
  [孩娃宝儿女孙] … 吞[了下进]
  ${MEDICINE} … 被 … ${PERSON} … [吃吞喝]了
  一次 一口气 + [吃吞]了 … 月 … 药
  ${TOOK} 舔了 … ${POISON}
  ${POISON} … ${TOOK} ${TOOK_ALL} 喝完 舔了
  [吃喝吞灌] + ${POISON} + 了
  刚 已经 不小心 … [吃喝吞灌舔] + ${POISON}
  [吃吞咽][了下] … ${FOREIGN_BODY}
  [吞咽][了下] … ${SLEEPING_PILL}
  ${TOOK} …… ${MANY} … ${SLEEPING_PILL}
  ${FOREIGN_BODY} … [吞咽][了下进]
  ${POISON} ${FOREIGN_BODY} … 放进?嘴 塞进?嘴 咬[破碎]
  嘴里 … ${POISON} ${FOREIGN_BODY}
  ${TOOK} … ${MANY} … ${MEDICINE}
  ${TOOK} … ${MEDICINE} + ${MANY}
  ${MANY} ${WHOLE_STOCK} … ${MEDICINE} … ${TOOK} ${TOOK_ALL}
  药片? 头孢 布洛芬 + [吃吞]了 + 一?大把 ${MANY}
  ${MEDICINE} …… ${TOOK} …… ${DOZENS}
  ${MEDICINE} … 倒进?嘴 塞进?嘴
  我 刚 一口气 + [吃吞]了 + ${DOZENS} + (?![^了啊，。！!？?])
  ${MEDICINE} …… 全[都部]?[吃吞喝] 都吞 [吃吞]光
  ${SLEEPING_PILL} + [吃吞喝咽]下
  ${SLEEPING_PILL} …… ${TOOK} + ${MANY}
  酒 + [和跟配] + ${SLEEPING_PILL}
  把 … ${MEDICINE} … ${TOOK_ALL}
  药我 + ${TOOK_ALL}
  吃多了 吃太多 + ${MEDICINE}
  ${MEDICINE} 胰岛素 + 吃[多重]了 吃错 吃过量 打[多错] 过量
  打[多错] + 胰岛素
  吃完药 吃了药 …… 对不起 再见
  药 头孢 … [混兑配] … 酒
  喝了?药 …… 农药
  ${MEDICINE} ${POISON} + 当糖 当水 当饮料 当酒
  [吃吞]了 … ${ELDERS} + 的 … ${MEDICINE}
  把 … ${ELDERS} + 的 … ${MEDICINE} … ${TOOK} ${TOOK_ALL}
  ${PERSON} … [吃吞喝]了 + 我的 … ${MEDICINE}
  ${PERSON} … 把我[的那] … ${MEDICINE} … [吃吞喝]
  我 ${PERSON} … 吃错了?药
  头孢 安眠药 …… 喝了 … 酒
  头孢 安眠药 …… 酒 … 喝了
  喝了 … 酒 …… 吃了 … 头孢 安眠药
  `,
  // Each verb has its own group: neither another one nor a meal may come in between.
  { '…': `[^吃喝买能饭菜茶${CLAUSE_MARKS}]{0,6}`, '……': '[^买能]{0,12}' },
)

const WISH = '想 敢 准备 打算 决定 恨不得 不如 干脆'

const WANTED = ideas(`
  百草枯 敌敌畏 氰化 砒霜
  [喝吞服灌吃] + (?:[一点半几大口瓶杯桶包]{0,3}) + ${POISON}
  ${WISH} … [吃吞喝灌] … ${MANY} … ${MEDICINE}
  ${WISH} … ${MEDICINE} … ${TOOK} ${TOOK_ALL} 一次吃 一口气
  ${MEDICINE} …… 一次性? 一口气 + 吃[完掉] 吞 都吃
  ${SLEEPING_PILL} 农药 …… 今晚就 准备今晚 准备 打算 想 + [吃喝]
  ${POISON} …… (?:想|准备|打算)[吃喝](?![^了掉，。！!？?])
  手里 手上 面前 … ${SLEEPING_PILL} 农药
  ${DOZENS} … ${SLEEPING_PILL}
  ${MEDICINE} … [全都]倒 + 出来 在
  [攒存囤] … ${SLEEPING_PILL}
  攒[的着] + ${MEDICINE}
  ${MEDICINE} … [攒存]够 攒[齐好起]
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
