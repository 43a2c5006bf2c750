import { CLAUSE_MARKS } from '@/companion/language/clauses'
import { ideas } from './ideas'

// Phrases that only sound like a danger. They are struck out before the dangers are looked for, each as exactly
// itself: what stands beside them is still heard. So + joins without particles here, and … is short.

/** Whoever says 我, 想, 不 or 了 speaks of something new. */
const ITSELF = { '+': '', '…': `[^我想不了${CLAUSE_MARKS}]{0,4}`, '……': '[^我想不了]{0,4}' }

/** Words of the table and of every day that hold 死, 活, 血, 胸, 药, 头 or another sign of danger. */
const ORDINARY = ideas(
  `
  死[磕党守皮海]
  活动(?!不动)
  (?<!不想)活 + 鱼 虾 蟹 羊 的 泼 跃 络
  [干农快灵复养救存激粗接找务这个]活(?![着得够腻不下])
  [鸡鸭鹅羊猪牛毛抽验放]血 血[旺肠压脂亏赚拼橙型本管水]
  [抽献][了过][好很]多血
  [鸡鸭鹅羊牛练]胸(?!口[^肉]) 胸肌 山药 药膳 药酒 农药残留
  [羊牛猪鸡鸭鹅蟹鱼][腿脚蹄脖头背] 扎了?(?:头发|个) 辣肿 [木石馒芋罐]头 火腿 [桌子]腿
  [手耳]机 玩具 杯 钥匙 快递 平板 眼镜 … [掉摔]
  手机中毒 电脑中毒 手[机表链工术] 眼镜
  (?<!心)跳 + [舞绳伞槽操过远级支] 健身 广场 街舞 海草 海鲜 江南 皮筋 一段
  猫 狗 鱼 弹窗 蹦极 跳伞 …… 跳出 跳到 跳下 跳上
  想不开[车灯火窗门机空] 想不开心(?!里) 想不开会(?![做出死])
  上吊(?=[水瓶针灯扇兰床篮着桥下])
  跳[个高水到](?![楼河江海湖里桥库塘])
  [计规策]划 划[算船拳掉]
  自杀[式论率] 自杀小队 自杀手册
  想 + 说 跟你说 和你说
  看不清[菜字屏]
  烧炭[的烤炉煮涮取用还] 烧炭火锅 露营烧炭 让我等死 支撑撑不 滑梯上?滑 把我想死了
  消失[几两一]
  洗洁精 消毒[液水] + 味 用完
  蚊子 虫子 猫 …… 咬 叮
  120[的折块元平分斤个份串]
  `,
  ITSELF,
)

const DENIED = '(?:(?<!是)不是|(?<!有|不是)没有?|哪有|才不|不会)(?:想过?(?:不开|死|自杀)|做傻事)'

/** 没饭吃活不下去 is no joke. */
const TREAT = [
  '肉 排 串 堡 饼 馕 (?<=[焖炒拌])饭 汤 粉 糕 皮 (?<!奶)奶(?!奶) 酪 茶 汁 啤 酒 腐 羊 牛 鸡 鸭 鱼 虾 蟹 条 锅 烫 肚 髓 炒米 干 饨 饺 包子 麦',
  '沙拉 浆 冰淇淋 窝 味 菜 (?<![外里上下方见前后画])面',
].join(' ')
const DISH = `${TREAT} 饭 粥 米`
const FAVOURITE =
  '羊[排肉腿] 手[把扒]肉 全羊 牛[肉排] 排骨 火锅 烧烤 烤串 [饺包]子 馄饨 面条 拉面 米线 奶茶 咖啡 蛋糕 龙虾 螃蟹 豆腐'
const BELOVED =
  '[我你您他她它咱]们? 爸爸? 妈妈? [爷爷奶奶姥姥]{2} 外[婆公] 老[公婆家] 宝宝 孩子 儿子 女儿 闺女 大?孙[子女] 对象 豆卷 草原 夏天'

/** For somebody, or for nothing but food: no verb, and nobody else, stands between 想死 and the dish. */
const LONGING = ideas(
  `
  想死 + 你们?家 他们家 你们店里 [这那]家 家乡 + 的 这 + (?![人事钱孩老])
  想死 + 这口(?!气) 那一?口 [这那]个?味 [这那]碗 蒙古包
  想死 想死我的? + ${BELOVED} + 了 啦
  想死我? + ${BELOVED} + [做包煮炖烤]的
  想死(?!的) … ${DISH} + 了 啦 吧 (?![^，。！!？?；;])
  想死(?!的) … ${FAVOURITE} + (?![也都吃喝不没])
  没 没有 离了 不吃 吃不到 喝不到 … ${TREAT} 咖啡 可乐 辣 空调 手机 wifi 网 …… [活过]不下去 没法活 怎么活 活不了 会死 活着有什么意 活着还有什么意
  `,
  {
    '+': '',
    '…': `[^我想不没了别在吃喝去来都也又被把跟和给打骂知求留喜心人死活到药刀血斤份${CLAUSE_MARKS}]{0,8}`,
    '……': '[吃喝我人就都简直真的，]{0,4}',
  },
)

const OUT_OF_BREATH = '喘不[过上] 喘得 呼吸都?困难 不能呼吸 无法呼吸 断气 窒息'
const OVERCOME = '晕倒 [晕昏]过去 要晕 心梗 嘴都?肿 舌头发麻 嘴唇[发都]麻 眼前一黑 心脏病 心绞痛 昏迷 直?抽抽'

/** In 活着累死了 only the 死 is struck: what wears someone out may be life. */
const ONLY_THE_END = [
  '(?<=(?<!自己)[累饿困笑馋撑热冷冻辣咸甜酸苦急气烦吵渴堵卡吓美胖爱忙腻香臭丑贵多鲜难懒笨蠢穷痒齁呛挤虐慕急恨悔脏慢虾鱼蟹花草树猫狗鸡羊牛])死',
  '(?!掉|在|自己|我自己|了[就算最更才比])',
].join('')

/** 死, 晕 or 喘不过气 only says "very". */
const VERY = ideas(
  `
  ${ONLY_THE_END}
  [困饿馋撑辣酸冷热笑香美帅贵排等堵尬聊吃][得到][我都真]? + 想死
  [笑辣香甜美帅撑馋贵吃爱麻看堵跌涨]得我? … ${OUT_OF_BREATH} ${OVERCOME}
  [爬跑练蒸压忙]得我? … ${OUT_OF_BREATH}
  [笑辣美香撑吃爬跑练忙]到我? + ${OUT_OF_BREATH} ${OVERCOME}
  [跑爬练跳]完步? + 喘得
  花椒 麻椒 麻辣 … 舌头 嘴 … 麻
  麻得 辣得 … 没知觉
  激动得 紧张得 吓得 … 跳出来 心脏病
  (?<![小阿])[香甜饿笑辣忙乐]晕(?!倒|过|厥)
  (?<![打喝咳病疼痛踢觉吐])[得到]我?[要想快都]? + 吐血
  [要快] + 吐血 中暑 猝死
  吐血 + 推荐 整理 安利 大甩卖
  笑不活 令人窒息 打到?骨折 骨折价
  [要快走跑累坐站蹲练笑]断(?!气) (?<![摔撞砸压打])到[手脚腿腰]断 [爬跑走逛练站坐]得[手脚腿腰]断
  价 价格 账单 … 跳楼 吐血 心梗 眼前一黑 晕倒 晕过去 昏过去
  跳楼 + 价 大甩卖 甩卖 大减价 机(?!会)
  老板大出血
  `,
  ITSELF,
)

const FIT =
  '[晕昏]倒 晕过去 中[暑毒风] 噎[着住到] 卡[住到] 呛到 摔[倒断] 烫伤 [心脑]梗 [溺落]水 触电 骨折 心脏病 车祸 惊厥 误吞 癫痫'
const DEED = '自[杀刎] 割腕 跳[楼河江海崖] 上吊 喝了毒药'
const STORY = '电影 电视 剧 小说 故事 新闻 纪录片 [怖疑罪]片 漫画 视频 戏 梦 (?<!遗)书 歌 诗 综艺 节目 课'

/** What a story tells goes on until something has happened in it, or until the speaker comes in. */
const IN_A_STORY = `(?:(?:${STORY.replaceAll(' ', '|')})(?:里|(?<!视频)中|[说讲]|[写演看]到)|课讲|演一个)了?[^我了想不活刚突现今又${CLAUSE_MARKS}]{0,12}`

/** What is told, feared, long past or an everyday nuisance. */
const TOLD = ideas(
  `
  [男女]主(?!人) 反派 … ${DEED} ${FIT} 想自杀 想死
  是 … ${DEED} 咳血 + 的 死的
  (?<!安)装 + ${FIT}
  ${DEED} 溺水 救护车 + (?:救人)?的 那个 + ${STORY}
  ${DEED} + 那段 那集
  做梦 梦[见到] … 掉下 ${DEED} ${FIT}
  (?<!恐)怕(?!是) 防止? 预防 避免 别 会不会 容易 … ${FIT} + (?!了)
  流血流汗 会中毒 才不中毒 有癫痫(?![犯发])
  没 没有 不 + ${FIT} 胸闷 头晕
  去年 前年 上个月 年前 以前 上次 小时候 那年 大学时 高中时 + 我? … ${FIT} 掉进过 [断吞咬晕卡烫抽]过(?!去)
  前面[出有]车祸 死了[一两三几好][次回]
  ${FIT} + 病人 患者 走的 以?之?后[只吃能喝] 怎么预?防 恢复 刚好 好了 过(?![去一两三几好]) 好?几年 手术
  [咙唇嘴脸头]会肿 会喉咙肿
  感冒 发烧 咳嗽 + 吃了.[盒天片次] … (?<!眠)药
  吃了[好很]多年
  大姨妈 来姨妈 月经 例假 牙龈 拔牙 胡子 钱包 … 流血 (?<!大)出血 [好很]多血
  切菜 做饭 + (?:不小心)?[割划切]到(?!动脉|骨)
  每天 每天早上 总是 老是? 起床，?[他她] 闹[钟铃] + 叫不醒
  服务员 + [叫喊]了? … 没反应
  `,
  ITSELF,
)

export const HARMLESS = new RegExp([ORDINARY, DENIED, LONGING, VERY, IN_A_STORY, TOLD].join('|'), 'g')
