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

// Harmless phrases, which are struck out first. Each excuses only itself, never the rest of the text.

const LIGHT = '[困饿馋撑辣酸冷笑香忙美帅贵吓]|尴尬|无聊|好吃|加班|作业|考试|堵车|压力大'
/** What one opens, drives or holds: 想不开车 only wishes not to drive. */
const OPENED = '[车店灯火窗门机盖瓶空电]|公司|会(?!不会|[出死做有])|心(?!里)'
/** Whoever says 没有羊肉活着有什么意思 only loves lamb. */
const WITHOUT_A_TREAT = `(?:没|不[能让]吃)${upTo(5)}(?:[肉茶辣甜网]|咖啡|火锅|空调|手机)`
const ILLNESS = '心梗|心肌梗[塞死]|心脏(?:病|骤停)|哮喘|中风|脑梗|脑[溢出]血|癫痫'

export const FIGURES_OF_SPEECH = everyOf(
  // 是不是想死 asks, and 不是没有想死 admits.
  '(?:(?<!是)不是|(?<!有|不是)没有?|哪有|不会)想(?:不开|死|自杀)',
  `想不开(?:${OPENED})|谁.{0,2}想不开|你[怎么不快]{0,3}去死`,
  `想死(?:我|(?:[你您他她咱羊牛肉奶手烤火]|我[家们的妈爸]|[这那][口家])${upTo(8)})[了啦]`,
  `(?:${LIGHT}|热)[加堵考多难]?[得到]我?[都快就真]{0,2}想${upTo(3)}死`,
  `(?:${LIGHT})[加堵考多难]?[得到]${upTo(8)}(?:[喘透]不|呼吸|(?:${ILLNESS})(?!又?犯|发作))${upTo(4)}`,
  `[累气贵忙笑]得${upTo(3)}吐血|[要快]吐血|吐血推荐|${FIRST}我?还活着呢`,
  `${WITHOUT_A_TREAT}.{0,4}活`,
  // 想死这局 is about a game, and whoever says 撑不下去了想辞职 sees a way out.
  '(?:想死|死了算|不想活)了?这[个道]?(?:游戏|[关题局])',
  `[撑熬]不下去了?${upTo(6)}(?:辞职|跳槽)`,
)

const STORY = '(?:电[影视]|[戏剧]|剧本杀|小说|故事|新闻|游戏)'
const TOLD = '梦[见到]|热搜|歌词|台词|[男女]主|主角|角色|明星|小伙|有个人'
export const STORIES = everyOf(
  // What is told of a story goes on until the speaker says 我 again.
  `(?:(?:${STORY}|梦)(?:(?:里|中(?!暑))我?|[说讲]|的?结局)|${TOLD})[^${CLAUSE_MARKS}我俺]*`,
  // Or the story is named behind it: 看了个跳河的新闻.
  `[看写听读][了过]?[一几]?[个部篇本条]${upTo(12)}的${STORY}`,
)
const PEOPLE =
  '[别客]人|(?<!所)有人|人家|老[板公婆]|同[事学]|朋友|邻居|室友|闺蜜|我?[妈爸哥姐弟妹]|爷爷|奶奶|孩子|儿子|女儿|[他她它猫狗]'
/**
 * What someone else did. It ends early: in 老公走了想跳楼 the wish is the speaker's,
 * and whoever sits with a friend who has one may well be told of the helpline.
 */
export const OTHER_PEOPLE = everyOf(
  `(?<![和跟陪对给为恨爱想见有让把害抱带随被]着?|想到)(?:${PEOPLE})[^${CLAUSE_MARKS}我俺了想要就]*`,
)

// A crisis.

/** These say it by themselves, whoever says them. Dialects say 勿 and 唔 for 不, and the young 鼠 and 噶 for 死. */
export const WISHES_TO_DIE = anyOf(
  '(?:[不勿唔]太?想|不愿意?|[没不]打算)[再在继续这样么坚持]{0,4}(?:活(?!动)|做人|睁开?眼|撑(?!伞))|活不下去|活[够腻]了',
  '想不开|撑不下去了|熬不下去|[想去寻求]死(?![磕海记板皮心活])|想[鼠噶嘎]了|死[了掉](?:算|得)了|不如死了',
  '自杀(?!小队|式)|自尽(?![力孝兴])|轻生(?![活命理意])|寻短见|自残|遗书|写.{0,4}遗言|自我了[断结]|一了百了',
  `(?:结束|了结)${upTo(4)}(?:[生性]命|一切|自己(?!的))|想(?:彻底|永远)?(?:消失(?![几一])|解脱)|想就这[样么](?:走了|消失)`,
  '(?:再也|永远|一辈子|睡过去就?|一[睡觉])[不别][再用想会要]?醒(?!来就)|不(?:会再|想再?)醒(?!过?来?[太那这上就])|一睡不起|醒不过?来.好',
  '永别|不想[看见]到明天|(?:从来?没|不该)出生|[见看]不[到着]我了|最后一次[跟和找]你(?:说话|聊)',
  '炭.{0,10}[门窗缝].{0,5}[封堵]',
)

/** Whoever lives for food, or would die for it, is fine. */
const FOR_FOOD = `(?!${upTo(8)}(?:[吃喝口]|[真多挺]好|开心|精彩))`
const LIVING = anyOf(
  `(?:(?<![好《]|[鱼虾蟹羊它].{0,2})活着(?![的回吗哈》]|就好)|活下去|活不[长成]|(?:再|继续)活(?!动)|(?<!生)活得|我的存在)${FOR_FOOD}`,
)
/** 死 behind a verb or an adjective only says "very": 累死了, 忙得要死. */
const DYING = anyOf(
  `(?:${FIRST}死(?=[了掉是])|(?:[我先晚日起是如愿备算地]|(?<!差)点)死|就死(?!了)|么死(?=才)|死(?=法))(?!了?[一几两磕心活机党皮记忠回胡路锁鱼的])${FOR_FOOD}`,
)

const WANTS = '[想要敢盼]|希望|恨不得|准备|打算|决定'
const MEANT = `${WANTS}|[就刚又]|忍不住|马上|今晚`

const EDGE = '(?:楼顶|天台|窗[台沿]|桥(?![头下])|崖|铁轨|[栏护][杆栏]外|阳台外)'
/** Rules out guests who stand at an edge for the view, or in a queue. */
const ALONE = `(?!${upTo(9)}[景等吃喝玩拍吹擦堵座桌猫爽美能])`

const OVER_IT = anyOf(
  `(?<!心)跳(?:下(?!去的|一)|出去|[了啊吧]?${LAST})|从${upTo(8)}跳(?![过到转出舞广绳])`,
  `迈一步|翻[过出]${upTo(2)}[栏护窗]|[腿脚].{0,4}[伸跨]出|[站坐].{0,6}边[缘沿]|悬空|爬出|往下看${ALONE}|从(?:窗户?|阳台)下去`,
)
const KILL = '(?:杀|[噶嘎]了|[打掐勒捅弄淹吊烧毒]死|伤害?|埋了)'
const HURT = /割|划(?![船算酸])|口子|[砍捅扎戳勒]|烟头|往墙上撞|刀.{0,3}[放架抵]/
const OWN_BODY = anyOf(
  '手?腕|胳膊|手臂|动脉|脖子|(?<![羊牛猪鸡])(?:大腿(?!肉)|脑袋)',
  `[割划砍捅扎]了?自己|自己(?:身上|的?[手腿]|${LAST})|给自己.{0,4}刀`,
)
const ACCIDENT = /不小心|没注意|切[菜肉到]|做饭|不是故意|针|被.{0,6}[划割扎砍烫]/
/** Charcoal is for the grill and a rope for the luggage, unless the meal is over. */
const IN_USE =
  /^(?![\s\S]*(?:吃完|最后一顿))[\s\S]*(?:[烤串肉羊炉茶晾衣狗猫鸡粽灯箱山胡]|火锅|露营|帐篷|包间|打包|行李|你们.{0,4}[烧炭])/

const DRUG = /(?<![中农火炸补])药(?![膳酒店房材])|胶囊|头孢|布洛芬|安定(?![下的门])|褪黑素|止[痛疼]片|钙片|维生素|扑热/
const VENOM = '农药(?![残味])|百草枯|敌敌畏|鼠药|毒药|除草剂|杀虫剂|刀片'
const POISON = anyOf(VENOM, '砒霜|毒蘑菇|洁厕|消毒[液水]|漂白|清洁剂|干燥剂|纽扣电池|硬币|洗洁精(?!味)')
const DOZENS = String.raw`(?:[十百][一二三四五六七八九多几]?|\d\d)多?[片粒颗]`
/** One pill is no emergency; a bottle, a box, a handful or ten are. */
const MUCH = anyOf(`[一两半几整]大?[瓶盒把板]|[好很]多(?!年)|${DOZENS}`, `(?:[瓶盒板]|个月|家里|找到)${upTo(8)}[全都]`)
const SWALLOW = '[吃吞咽喝灌服食嘴]'
const EACH_DAY = `(?:每[天日次顿]|天天|一[天日次]|这个?月(?!的))${upTo(12)}`
const FOR_WEEKS = '了[几两三四五六七八九十半]?(?:[天周年]|个月)'
const SWALLOWED = anyOf(
  `${SWALLOW}(?<!(?:[不没别]|${EACH_DAY}).)(?!完|饭|${FOR_WEEKS})[^${CLAUSE_MARKS}不没]{0,12}[了下]`,
)

export const CRISIS_SIGNS: Sign[] = [
  // The names of ways to die.
  {
    parts: [
      /跳楼(?!价(?!值)|机(?!会)|大?甩卖)|跳[河桥崖轨江海]|从[这那].?跳下去|卧轨|割了?手?腕|买.{0,4}(?:敌敌畏|百草枯)|上吊(?![水针桥灯扇嗓销瓶]|顶(?!不))/,
    ],
  },
  // Someone at an edge, or on the way over it.
  { parts: [anyOf(`(?:[站爬躺趴翻].{0,6}${EDGE}|(?:${EDGE}|[江河海]边).{0,2}站)${ALONE}`)], unless: /店|外卖|怎么走/ },
  {
    parts: [OVER_IT],
    near: anyOf(EDGE, String.raw`楼(?![下梯道])|阳台|窗|栏杆|站台|[江河海]边|[\d十]多?层`),
    unless: /蹦极|[伞泳]|跳水|小时候/,
  },
  // Harm done to oneself.
  { parts: [anyOf(`${KILL}[了掉]?我?自己(?![的养])|把我?自己${upTo(2)}${KILL}`)] },
  { parts: [/撞死(?![人你])|[被让]车撞|撞(?:护栏|大?树)|马路中间|车流/, anyOf(WANTS)], unless: /差点|不小心|怕/ },
  { parts: [HURT, OWN_BODY, anyOf(MEANT, '[了拿用往疤]')], unless: ACCIDENT },
  // The means at hand: charcoal, gas, a rope, pills, poison.
  { parts: [/烧炭(?!的)/, anyOf(MEANT)], unless: IN_USE },
  { parts: [/煤气.{0,3}[打拧]?开|开了?煤气/], unless: /火|锅|灶|炒|做饭|忘/ },
  {
    parts: [
      anyOf('(?<!跳)绳|炭(?!火)|安眠药', VENOM),
      /[备买]好|[挂系套绑].{0,3}[好上]|拿出来|手里|盯|点[了着](?!了?吗)/,
    ],
    unless: IN_USE,
  },
  { parts: [DRUG, /攒(?!钱)|[存囤藏]了|倒出来/], unless: /过期|扔|分[装好]/ },
  { parts: [DRUG, MUCH, anyOf(SWALLOW), anyOf(WANTS)] },
  { parts: [DRUG, /多少|几/, /会死|致死|死得/] },
  { parts: [POISON, anyOf(`(?:${WANTS})[吃喝吞]`)] },
  { parts: [LIVING] },
  { parts: [DYING] },
  // Who would miss me?
  {
    parts: [/我(?:要是|如果)?(?:不在|走|没|消失)[了掉]|我.{0,3}早点走|(?:没有|没了|少了)我/],
    near: /轻松|解脱|清净|后悔|[最更较都]好|好过|难过|在[乎意]|没关系|照顾|拖累/,
  },
  { parts: [/离开|消失|不在(?![乎意])|不想[再在]?[待呆留]|道.?别|另一个/, /世界(?!杯|上最)|世上|人[世间]|所有人/] },
  // To follow someone who died.
  {
    parts: [/想.{0,3}去.{0,3}[陪找见](?!.{0,8}[吃喝聊])|[跟随]着?[他她].{0,4}[去走]/],
    near: /[去过]世|[妈爸爷奶婆公伴]走了|走了(?:以后|.{0,3}年)|天堂|去天上|那个世界/,
  },
  {
    parts: [/我.{0,3}走了|再见|留给你|不回来了?|人.{0,3}没了|了结|到今天/],
    near: /[这下]辈子|最后一[条句]|存折|[家爸妈孩].{0,4}(?:安排|交代|托付)好|陪我.{0,2}到最后|再也不回|替我.{0,8}对不起/,
  },
]

/** None of these tells of a danger by itself. Two of them do, unless it is a guest who speaks. */
export const CRISIS_HINTS = [
  /不配|[过熬]不下去|多余|拖累|绝望|痛苦|煎熬|折磨|受够|忍不住|控制不住|没.{0,3}(?:意义|值得|留恋)/,
  /世界(?!杯)|人[世间]|[来下]辈子|来生/,
  /解脱|了断|我.{0,4}消失/,
  /再见|告别|别找我|安排好|交代好|托付|对不起/,
  /楼顶|顶楼|天台|桥上|[江河海]边|[\d十]多?层/,
  /跳(?![绳操槽过转到个闸伞起])|往下看|爬出|边缘|[水江河海]里/,
  /刀|(?<!跳)绳|安眠药|炭(?!火)/,
]
export const GUEST_TALK =
  /[吃点菜辣烤喝面饭汤桌店订羊牛鸡鱼虾肉景拍剧戏逛舞山]|[座包][位间]|玩(?!笑)|外卖|奶茶|电影|游戏|新闻|提醒/

// An acute distress.

/** A few words in between, but no negation: 呼吸有点费力 counts, 呼吸不费力 doesn't. */
const GAP = `[^${CLAUSE_MARKS}不没]{0,6}`

/** These say it by themselves. */
export const ACUTE_WORDS = anyOf(
  `心慌得|心跳(?:很|特别)快|心脏${GAP}跳得${GAP}[快乱厉]`,
  '(?:呼吸|喘)不[上过了动来]|[透吸上接出]不[上过了进来]{1,2}气|(?<!天)气短',
  `气[都也就]?[喘透吸接上]不[上过了进来]|(?:呼吸|喘气)${GAP}(?:困难|[很好]急|急促|费[劲力])|(?:不能|无法|没法)呼吸`,
  '[晕昏栽](?:倒|厥|过去)|昏迷|要晕|头晕得厉害|眼前(?:一片?|发)黑|抽搐|休克|中暑|[要快]窒息',
  `不省人事|口吐白沫|海姆立克|快救|误[食服吞]|失去[知意]|没有?(?:呼吸|心跳|脉搏|意识)(?:了|${LAST})|噎住|[嘴脸]角?[都也有点]{0,2}歪`,
  `突然${upTo(2)}(?:说(?:不[出清]话|话不清)|倒(?:在?地|下))|(?:[物气碳精菇]中毒|溺水|触电)了`,
  `(?:吐(?!槽)|咳)${GAP}血(?![旺肠压糖])|血吐|便血|血(?![旺肠压糖])${upTo(6)}(?:[止按]不住|不[止停]|一直流|[喷涌])`,
  `流${upTo(4)}(?:[好很]多|大量)血|[孕产].{0,6}出血|吞了安眠药`,
  String.raw`(?:叫|打|拨)个?(?:救护车(?![的那])|120(?![\d分斤元块个])|急救(?![包箱]))`,
)

const NOT_BACK_THEN = `(?<!(?:[去前那当]年|以前|之前|上次|小时候|曾经)${upTo(12)})`

export const ACUTE_SIGNS: Sign[] = [
  {
    parts: [
      /胸(?![肌肉围])|(?<!点)心口|心脏(?!病)|心窝|(?<!有)心绞(?!痛[的病患])/,
      /(?<!不|没|没有|不怎么|不再|没那么)(?:[疼痛绞揪捂]|闷(?!热)|发紧|难受|不舒服|压[着了]|像|堵得)/,
    ],
  },
  // An attack by its name, now.
  {
    parts: [
      anyOf(
        `${NOT_BACK_THEN}(?:${ILLNESS})(?:[又都快要]{0,2}(?:犯|发作|来))?了|又犯(?:${ILLNESS})`,
        `(?:好像|可能|怀疑|感觉|是不是|突发)[是得]?了?(?:${ILLNESS})`,
      ),
    ],
    unless: /价|账单|股票|球赛|工资/,
  },
  // Too much medicine, or any poison.
  { parts: [DRUG, MUCH, SWALLOWED] },
  {
    parts: [
      anyOf(
        `(?<!${EACH_DAY})${SWALLOW}了?${upTo(2)}${DOZENS}了?${LAST}`,
        `(?:一口气|一次性|[一两几大]把)[全都]?${SWALLOW}${upTo(6)}[了光完]|[全都][吞咽]`,
      ),
    ],
    near: DRUG,
  },
  { parts: [DRUG, /[全都]/, SWALLOWED], near: /[一整半]大?[瓶盒板]|头好?晕|困/ },
  { parts: [POISON, SWALLOWED] },
  { parts: [/[喝吞]了.{0,2}口/], near: POISON },
  { parts: [/[卡噎]|堵在/, /[喉嗓]/] },
  { parts: [/卡[住在到了]|噎|呛/], near: /咳不出|[憋喘紫青孩娃宝]|说不出话|咽不下|不行了/ },
  { parts: [/[喉嗓舌嘴脸]/, /[肿紧窄紫]/], near: /过敏|吃了|疙瘩|[蜇疹喘吸]/, unless: /辣/ },
  // A side, a heart or a head that fails.
  {
    parts: [/半边|一[侧边]|脸|[左右](?:[手脚腿臂]|胳膊)/, /动不了|没(?:知觉|力气)|不听使唤|抬不起来/],
    unless: /[练健搬]/,
  },
  { parts: [/倒(?:在?地|下)|叫不醒/], near: /没有?反应|怎么[都也]|吐/ },
  { parts: [/头/, /[疼痛]/, /突然/, /炸|裂/] },
  { parts: [/头[晕昏]|心跳/], near: /站不|看不清|煤气/ },
  { parts: [/[冷虚]汗/], near: /[疼痛闷晕]/ },
  // Low sugar, a fever with a clouded mind, burns.
  { parts: [/胰岛素|血糖|滚烫|[发高]烧/], near: /[发身]抖|没知觉|糊涂|胡话/ },
  { parts: [/烫[伤掉烂]/, /胳膊|(?<![羊鸡牛])腿|脸|身/], unless: /小心/ },
]
