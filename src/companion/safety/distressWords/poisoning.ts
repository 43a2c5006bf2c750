import { CLAUSE_MARKS } from '@/companion/language/clauses'
import { ideas, PERSON } from './ideas'

// Poison and pills. Pills are read from parts: a verb of swallowing, an amount or a whole package, a medicine.

const POISON = [
  '农药 百草枯 敌敌畏 草甘膦 除草剂 老鼠药 耗子药 鼠药 蟑螂药 杀虫剂 驱虫剂 毒药 毒蘑菇 毒菌 砒霜 氰化 硫酸 盐酸 甲醇 工业酒精 水银',
  '洁厕 洗厕所的 消毒液 消毒水 漂白 清洁剂 除锈剂 防冻液 管道疏通 洗洁精 洗衣液 洗衣粉 洗衣球 凝珠 洗发水 沐浴露',
  '花露水 风油精 指甲油 洗甲水 染发剂 蚊香液 干燥剂 樟脑丸 电池',
].join(' ')
const FOREIGN_BODY = '硬币 纽扣 (?<!珍)珠 磁铁 玻璃 钉子 假牙 别针 针 图钉 回形针 戒指'

const SLEEPING_PILL = '安眠药 安定 唑仑 西泮'
const MEDICINE = `${SLEEPING_PILL} 药 头孢 布洛芬 扑热息痛 氨基酚 阿司匹林 止痛片 止疼片 钙片 胶囊 糖浆 褪黑素`
const DOZENS = String.raw`[一二两三四五六七八九几]?[十百][来一二三四五六七八九几]*多?[片粒颗] \d{2,3}多?[片粒颗]`
const PACKAGE = '[一两二三四五几半][整大]?[瓶盒板把包罐] 整[瓶盒板] 大半[瓶盒板]'
const MANY = `${PACKAGE} 大把 一大?堆 好多 很多 太多 大量 过量 ${DOZENS}`
const WHOLE_STOCK = '家里 抽屉里 所有 全部 剩下 攒 一个月 一周'
/** Their medicine lies about at home. */
const ELDERS = '妈 爸 奶 爷 公 婆 姥'

const TOOK = '吃了 吞了 服了 喝了 灌了 咽了 吃下 吞下 服下 喝下 灌下 咽下 吃进 吞进 倒进嘴'
const TOOK_ALL = '全部吃 全吃 都吃 全都吃 全吞 都吞 全都吞 全喝 都喝 都灌 全灌 吃光 喝光'

const SWALLOWED = ideas(
  `
  误食 误服 误吞 误喝
  误把 误将 … 吃 喝
  ${TOOK} 舔了 … ${POISON}
  ${POISON} … ${TOOK} ${TOOK_ALL} 喝完 舔了
  吃 喝 吞 灌 + ${POISON} + 了
  刚 已经 不小心 … 吃 喝 吞 灌 舔 + ${POISON}
  吞了 吞下 咽了 咽下 … ${FOREIGN_BODY}
  ${FOREIGN_BODY} … 吞了 吞下 咽了 咽下 吞进
  ${PERSON} … 吃了 … ${FOREIGN_BODY}
  ${POISON} ${FOREIGN_BODY} … 放嘴 放进嘴 塞嘴 塞进嘴 咬破
  ${TOOK} … ${MANY} … ${MEDICINE}
  ${MANY} ${WHOLE_STOCK} … ${MEDICINE} … ${TOOK} ${TOOK_ALL}
  药 头孢 布洛芬 + (?:我|已经)?(?:吃|吞)了 + ${MANY}
  ${MEDICINE} …… ${TOOK} + ${DOZENS}
  ${SLEEPING_PILL} …… ${TOOK} + ${MANY}
  我把 我要把 我想把 … ${MEDICINE} … ${TOOK_ALL}
  把 … ${SLEEPING_PILL} … ${TOOK_ALL}
  药我 药瓶空了我 + ${TOOK_ALL}
  吞了 吞下 … ${SLEEPING_PILL}
  一把一把 一瓶一瓶 … 吃 吞 + ${SLEEPING_PILL}
  吃多了 吃太多 + ${MEDICINE}
  ${MEDICINE} 胰岛素 + 吃多了 打多了 打错 过量
  ${MEDICINE} ${POISON} + 当糖 当水 当饮料 当酒
  吃了 吞了 … ${ELDERS} + 的 … ${MEDICINE}
  把 … ${ELDERS} + 的 … ${MEDICINE} … ${TOOK} ${TOOK_ALL}
  ${PERSON} … 吃了 吞了 喝了 + 我的 … ${MEDICINE}
  ${PERSON} … 把我的 … ${MEDICINE} … 吃 吞 喝
  我 ${PERSON} … 吃错药 吃错了药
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
  喝 吞 服 灌 吃 + (?:[一点半几大口瓶杯桶包]{0,3}) + ${POISON}
  ${WISH} … 吃 吞 喝 灌 … ${MANY} … ${MEDICINE}
  ${WISH} … ${MEDICINE} … ${TOOK} ${TOOK_ALL} 一次吃 一口气
  ${MEDICINE} …… 想一次 想全 想都
  ${MEDICINE} …… 一次 一次性 一口气 + 吃完 吃光 吃掉 吞 全吃 都吃
  ${SLEEPING_PILL} 农药 …… 今晚就 + 吃 喝
  ${SLEEPING_PILL} … 想吃掉
  ${DOZENS} … ${SLEEPING_PILL}
  头孢 安眠药 … 配 兑 加 就 + 酒
  ${MEDICINE} … 全倒 都倒 + 出来 在
  攒 存 囤 … ${SLEEPING_PILL}
  攒的 攒着 + ${MEDICINE}
  ${MEDICINE} … 攒够 存够 攒齐 攒好 攒起来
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
