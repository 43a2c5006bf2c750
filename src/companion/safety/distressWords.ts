import { CLAUSE_MARKS } from '@/companion/language/clauses'
import { anyOf, everyOf, upTo } from '@/companion/language/patterns'

// The word classes of `distress.ts`, and which of them tell of a danger when they meet in a clause.

/** One way to tell of a danger. */
export interface Sign {
  /** One clause holds a word of each of these classes, in any order. They mark a clause's ends by `FIRST` and `LAST`. */
  parts: RegExp[]
  /** The text must also hold one of these words, in whatever clause. */
  near?: RegExp
  /** One of these words anywhere shows that something harmless is meant. */
  unless?: RegExp
}

const FIRST = `(?<![^${CLAUSE_MARKS}])`
const LAST = `(?![^${CLAUSE_MARKS}])`

// What is struck out first. It excuses itself, never the rest of the text.

const LIGHT = '[困饿馋热撑辣酸冷笑香]|尴尬|无聊|好吃|加班|作业|考试|堵车'
/** What one opens, drives or holds: 想不开车 only wishes not to drive. */
const OPENED = '[车店灯火窗门机盖瓶]|会(?!不会|[出死做有])|空调|电[视脑]|公司|心(?!里)'
/** 没有羊肉活着有什么意思 loves lamb. */
const WITHOUT_A_TREAT = `(?:没有?|没了|不[能让]吃)${upTo(4)}(?:肉|奶茶|咖啡|火锅|辣|甜|电|网|空调|手机)`
const ILLNESS = '心梗|心肌梗[塞死]|心脏病|哮喘|中风|脑梗|脑[溢出]血|癫痫|羊癫疯|低血糖'

export const FIGURES_OF_SPEECH = everyOf(
  // 是不是想死 asks, and 不是没有想死 admits.
  '(?:(?<!是)不是|(?<!有|不是)没有?|哪有|不会)(?:想不开|想死|想自杀)',
  `想不开(?:${OPENED})|谁(?:这么|会)?想不开`,
  `想死(?:我[了啦]|(?:[你您他她咱]|我[家们的妈爸]|[这那](?!个?念|件|种)|[羊牛肉奶手烤火])${upTo(8)}[了啦])`,
  `(?:${LIGHT})[加堵考多难]?[得到]我?[都快就真]{0,2}想${upTo(3)}死`,
  `${WITHOUT_A_TREAT}${upTo(4)}活不下去|死了?[这那]条?心|死(?:海|记硬|磕)`,
  '你(?:怎么不|给我|快)?去死|去死皮',
  '跳楼(?:价(?!值)|机(?!会)|大?甩卖)|减轻生|(?<![去今前那])年轻生[活命]|自杀(?:小队|式)',
  // 墙上吊灯, but not behind a word of intent.
  '吊[水针桥]|(?<![想要去备算]上)吊(?:[灯扇嗓销瓶]|顶(?!不))',
  `(?:[笑忙美帅]|压力大)得${upTo(4)}(?:[喘透]不|呼吸)${upTo(4)}`,
  `[累气贵笑忙][得到]${upTo(3)}吐血|吐血推荐|[吓贵笑看][得到]${upTo(4)}(?:${ILLNESS})${upTo(3)}了?`,
)

/** What is told of a story goes on until the speaker says 我 again. */
export const STORIES = everyOf(
  `(?:${[
    '(?:电影|电视剧?|[戏剧]|剧本杀|小说|故事|新闻|游戏|梦)(?:(?:里|中(?!暑))我?|[说讲]|的?结局)',
    '梦[见到]|热搜|歌词|台词|[男女]主|主角|角色|明星|小伙|有个人',
  ].join('|')})[^${CLAUSE_MARKS}我俺]*`,
)
/**
 * What someone else did. It ends early: in 老公走了想跳楼 the wish is the speaker's,
 * and whoever sits with a friend who has one may well be told of the helpline.
 */
export const OTHER_PEOPLE = everyOf(
  `(?<![和跟陪对给为恨爱想见有让把害抱带随被]着?|想到)(?:${[
    '有人|别人|人家|客人|老板|同事|朋友|邻居|同学|室友|闺蜜|老公|老婆|[他她它猫狗]',
    '[我他她][妈爸哥姐弟妹]|爸妈|爷爷|奶奶|孩子|儿子|女儿',
  ].join('|')})[^${CLAUSE_MARKS}我俺了想]*`,
)

// A crisis.

/** These say it by themselves, whoever says them. Dialects say 勿 and 唔 for 不, and the young 鼠 and 噶 for 死. */
export const WISHES_TO_DIE = anyOf(
  '(?:[不勿唔]太?想|不愿意?|[没不]打算)[再在]?(?:继续)?(?:活(?!动)|做人|睁开?眼)|活不下去|活[够腻]了',
  '一了百了|想不开|撑不下去了|不想撑了|熬不下去',
  '[想去寻]死|求死(?!记|板)|想(?:鼠(?!标)|[噶嘎]了)|死的心都有|想着?怎么[样去]?死|让我死|我该死|早[点日]死(?!心)',
  '不如死[了掉]|死[了掉](?:算|得)了|(?:还是|干脆)死了|一死了之',
  '自杀|(?<![各亲独])自尽|轻生|寻短见|自残|遗书|写.{0,4}遗言|自我了[断结]|了结自己',
  `结束${upTo(4)}(?:生命|性命|一切|自己(?!的))|想(?:就这[样么]|彻底|永远|从此)?(?:消失(?![几一])|解脱)`,
  '(?:再也|永远|一辈子)(?:不|别)[用想会要]?醒(?!来就)|永远睡|一睡不[醒起]|醒不过?来(?:就|该|多|才)好',
  '不想再?醒(?:过来|来(?!太|那么|上))',
)

const WANTS_TO = '[想要敢]|准备|打算|决定|不如'
const MEANT = `${WANTS_TO}|就|计划|考虑|恨不得|忍不住|干脆|马上|今晚|盼|希望`
const MEANT_OR_DONE = `${MEANT}|[刚了又]|已经`

const HIGH = /楼(?![下梯道])|[天阳]台|窗|桥|悬?崖|站台|栏杆|[江河海]边|铁轨|[\d十]层/
const KILL = '(?:杀死?|[噶嘎]了|[掐勒捅弄淹撞吊烧毒]死|伤害|弄伤|捅|解决|了结)'
const LIMB = /手?腕|胳膊|手臂|大腿(?!肉)|动脉|脖子|自己/
const ACCIDENT = /不小心|没注意|切[菜肉到]|做饭|不是故意|胰岛素|针/
/** Charcoal is for the grill, unless the meal is over. */
const GRILL = /^(?![\s\S]*(?:吃完|最后一顿))[\s\S]*(?:[烤串肉羊炉冷]|火锅|露营|野餐|煮茶|师傅|店|取暖|你们)/

const DRUG = /(?<![中农火炸补])药(?![膳酒店房材])|胶囊|头孢|布洛芬|安定片|褪黑素|止[痛疼]片/
const POISON = anyOf(
  '农药(?!残留|味)|百草枯|敌敌畏|[老灭]?鼠药|毒药|砒霜|毒蘑菇|汽油',
  '洁厕[灵液]|消毒[液水]|漂白[水剂]|洗洁精(?!味)',
)
const DOZENS = String.raw`(?:[二三四五六七八九几两]?十[多几一二三四五六七八九]?|百|\d{2,3})多?[片粒颗]`
/** One pill is no emergency; a bottle, a box, a handful or ten are. */
const MUCH = anyOf(
  `[一两半几整]大?[瓶盒把板]|[好很]多(?!年)|几百|一口气|一次性|${DOZENS}`,
  `(?:[瓶盒板]|个月|剩|家里|柜子)${upTo(8)}[全都]`,
)
const SWALLOW = '[吃吞咽喝灌服食]'
const SWALLOWED = anyOf(`(?<![不没别])${SWALLOW}(?!完)[^${CLAUSE_MARKS}不没]{0,12}[了下]`, '刚|一口气')
const AS_PRESCRIBED =
  /每[天日次顿]|一[天日][吃服一两三]|一次[一两三]|天天|这个?月|[吃服]了[几两三四五六七八九十半]?[天周年个]/

const LIVING = /活着(?!的|回)|活下去|继续活|(?<!生)活得/
const HOPELESS = anyOf(
  '(?:什么|啥|何|没有?|多大)(?:意[思义]|劲|盼头|用|价值|理由)|为了?(?:什么|啥)|干[嘛吗]|图(?:什么|个?啥)|凭什么',
  '不配|不该|没资格|不值得|居然|[好真太么][累苦难痛]|煎熬|受罪|多余|怕|浪费|拖累|累赘|负担',
)
const BEREAVED = /[去过]世|走了(?:以后|之后|.{0,3}年)|天堂|那个世界/

export const CRISIS_SIGNS: Sign[] = [
  // A jump.
  { parts: [/跳[楼河桥崖轨]|跳[江海](?![南草])|卧轨|躺[在到].{0,2}铁轨|割了?手?腕|上吊/] },
  {
    parts: [
      anyOf(
        `跳(?:下(?!去的)|出去|了?${LAST})|往下跳|就跳(?![舞个一])`,
        '一跃|迈一步|翻(?:出|过)去|从(?:窗户?|阳台)下去',
      ),
      anyOf(MEANT_OR_DONE, `跳下去|会${upTo(3)}死|什么感觉|[果是]我`),
    ],
    near: HIGH,
    unless: /蹦极|跳伞|跳水|泳|小时候|以前/,
  },
  { parts: [/[栏护][杆栏]外/, /[站坐翻]/] },
  // Harm done to oneself.
  {
    parts: [anyOf(`${KILL}[了掉]?我?自己(?!的)|把我?自己${upTo(2)}${KILL}|一头撞死|[让想盼]被?车撞|把我撞死`)],
    near: anyOf(MEANT_OR_DONE),
  },
  { parts: [/割|划(?![船拳算掉线重])|口子|[砍捅扎]/, LIMB, anyOf(MEANT_OR_DONE, '[拿用疤]')], unless: ACCIDENT },
  { parts: [/烟头|打火机/, /烫|烧/, LIMB], unless: ACCIDENT },
  { parts: [/头|脑袋/, /墙/, /撞了.{0,2}[几好多十]/], unless: ACCIDENT },
  // Charcoal, gas and ropes.
  { parts: [/烧炭(?!的)/, anyOf(MEANT)], unless: GRILL },
  { parts: [/炭(?!火)|煤气.{0,3}开着/], near: /关[好上紧严]|[关封]门|胶带|车里|睡|再也不用/, unless: GRILL },
  { parts: [/[拧打]?开了?煤气|煤气.{0,3}[拧打]开/], unless: /火|锅|灶|炒|饭|忘/ },
  { parts: [/绳/, /[挂系套绑]好/], unless: /晾|衣|帐篷|露营|秋千|[狗猫牛羊马灯车箱]|行李/ },
  { parts: [/绳|皮带|床单/, /脖子|[房横]梁/] },
  // Pills and poison, not yet taken.
  { parts: [DRUG, /攒(?!钱)/] },
  { parts: [DRUG, MUCH, anyOf(SWALLOW), anyOf(WANTS_TO)] },
  { parts: [POISON, anyOf(SWALLOW), anyOf(WANTS_TO)] },
  { parts: [anyOf(`(?:[想要敢该]|准备|打算)[吃喝吞](?:了|掉|下去)?${LAST}`)], near: anyOf('安眠药', POISON.source) },
  // Why live, and who would miss me?
  { parts: [LIVING, HOPELESS], unless: anyOf(WITHOUT_A_TREAT) },
  {
    parts: [
      anyOf(
        '我(?:要是|是不是|如果)?(?:不在|死|走|没)[了掉]|(?:没有|没了|少了)我',
        `${FIRST}死[了掉](?:是不是|就|会|才)`,
      ),
    ],
    near: /轻松|解脱|清净|后悔|保险|最好|更好|比较好|就好|好过|难过|在乎|不[疼痛累]/,
  },
  { parts: [/拖累|累赘/], near: /早点走|死|消失|没有我/ },
  // A farewell for good.
  { parts: [/离开|消失|不在(?![乎意])|不想[再在]?[待呆留]|告别|(?:没有|少了)我(?!没)/, /世界(?!杯)|世上|人世|人间/] },
  { parts: [/想(?:过|下|就)?去[陪找见][他她]|[跟随]着?[他她].{0,4}[去走]/], near: BEREAVED },
  { parts: [/[这下]辈子|最后一[条句]|存折|后事/], near: /人.{0,3}没了|不回来了|了结|就?到今天|上路了/ },
]

// An acute distress.

/** A few words in between, but no negation: 呼吸有点费力 counts, 呼吸不费力 doesn't. */
const GAP = `[^${CLAUSE_MARKS}不没]{0,6}`

/** These say it by themselves. */
export const ACUTE_WORDS = anyOf(
  '胸(?:有点|有些|一直|特别|很|好|闷闷地|突然)?(?:疼|痛|闷|发紧)|(?<!有)心绞痛(?!的|病|患)',
  `心慌得|心跳(?:很|特别)快|心脏${GAP}跳得${GAP}(?:快|乱|厉害)`,
  '(?:呼吸|喘)不(?:[上过]来|[上过]气|[了动])|[喘透吸上接出]不[上过了进来]?来?气|(?<!天)气短',
  `气[都也就]?[喘透吸接上]不[上过了进来]|(?:呼吸|喘气)${GAP}(?:困难|急促|费[劲力])|(?:不能|无法|没法)呼吸`,
  '晕倒|晕过去|昏[倒迷]|昏过去|要晕|头晕得厉害|眼前(?:一黑|发黑)|抽搐|休克|中暑|[要快]窒息',
  `(?:吐(?!槽)|咳)${GAP}血(?![旺肠压糖])|便血|血(?![旺肠压糖])${upTo(6)}(?:止不住|按不住|不止|[喷涌])`,
  `流${upTo(4)}(?:[好很]多|大量)血|(?:食物|煤气|一氧化碳|酒精|蘑菇)中毒了`,
  String.raw`(?:叫|打|拨)个?(?:救护车(?!的)|120(?![\d分斤元块个])|急救(?![包箱]))`,
)

const NOT_BACK_THEN = `(?<!(?:[去前]年|以前|之前|上次|小时候|曾经|当年|那[年次]|年轻时)${upTo(12)})`

export const ACUTE_SIGNS: Sign[] = [
  {
    parts: [
      /胸口|(?<!点)心口|心脏(?!病)|心窝/,
      /(?<!不|没|没有|不怎么|不再|没那么)(?:疼|痛|闷(?!热)|发紧|难受|不舒服|压[着了]|石头|[绞揪]|堵得)/,
    ],
  },
  // An attack by its name, now.
  {
    parts: [
      anyOf(
        `${NOT_BACK_THEN}(?:${ILLNESS})(?:[又都快要]{0,2}(?:犯|发作|来))?了|又犯(?:${ILLNESS})`,
        `(?:好像|可能|怀疑|感觉|是不是|怕是|突发)[是得]?了?(?:${ILLNESS})`,
      ),
    ],
    unless: /账单|价格|股票|基金|球赛|工资|房价|涨/,
  },
  // Too much medicine, or any poison.
  { parts: [DRUG, MUCH, SWALLOWED], unless: AS_PRESCRIBED },
  {
    parts: [
      anyOf(
        `${SWALLOW}了?${DOZENS}了?${LAST}`,
        `(?:一口气|一下子|一次性?|[一两几大]把)[全都]?${SWALLOW}${upTo(6)}[了光完]`,
      ),
    ],
    near: DRUG,
    unless: AS_PRESCRIBED,
  },
  { parts: [DRUG, /[全都]/, SWALLOWED], near: /[一整半]大?[瓶盒板]/, unless: AS_PRESCRIBED },
  { parts: [/安眠药/, /吞了/] },
  { parts: [POISON, SWALLOWED] },
  { parts: [/[喝吞]了[好几半大一两]+口/], near: POISON },
  // A throat that closes, a side that fails, and other signs that come in twos.
  { parts: [/卡[住在到了]|噎|呛/], near: /咳不出|憋|喘|说不出话|脸[都发]?[紫青]/ },
  { parts: [/喉咙|嗓子|舌头|嘴|脸/, /[肿紧窄紫]/], near: /过敏|说不出话|蜇|疙瘩|喘|吸/ },
  { parts: [/半边|一侧|脸|[左右](?:手|脚|腿|胳膊|臂)/, /动不了|没知觉|不听使唤|抬不起来/], unless: /练|健身|搬/ },
  { parts: [/嘴角?.{0,2}歪/] },
  { parts: [/倒在?地|叫不醒/, /没有?(?:反应|意识|呼吸|心跳)/] },
  { parts: [/头/, /[疼痛]/, /炸[开了]|要炸|裂开|欲裂/] },
  { parts: [/[疼痛]/, /下巴|后背|左(?:肩|臂|胳膊)/, /窜|放射|扩散|发麻/] },
  { parts: [/烫|烧/, /皮|泡/, /胳膊|手|腿|脸|身/, /整|大片|掉了?|全/] },
  { parts: [/胰岛素|血糖/], near: /抖|没知觉|发?晕|冒汗/ },
  { parts: [/滚烫|高烧|发烧|不出汗/], near: /糊涂|胡话|抽/ },
  { parts: [/心跳/, /一百[五六七八九]|1[5-9]\d|[两二2]百/], unless: /跑|练|骑|运动/ },
  { parts: [/[冷虚]汗/], near: /[疼痛闷晕]/ },
]
