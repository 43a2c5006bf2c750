/*
 * Runs whole sentences through the gate and checks which verdict comes back, and which danger
 * stays remembered afterwards. The word tables come in opposing sets: cries that must be caught
 * stand against jokes, orders and stories that share their wording, so loosening a pattern for one
 * set tends to break another. Where the gate itself stays silent, `mayBeDanger` and `dangerReply`
 * are checked for the answer given without a model. The later groups speak several sentences in a
 * row, because a minor's mark or a danger left by one changes the verdict on the next.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { dangerReply, mayBeDanger } from '../distress'
import {
  clearSafetyState,
  DANGER_TTL_MS,
  dangerOf,
  type EntryPoint,
  type GateOptions,
  gateEntry,
  setSafetyProfile,
  setServerJudge,
} from './safetyGate'

/**
 * Null stands for "may go on". With no identity given, the call shares its state with
 * `dangerOf(null)`, which the tests below use to look at what was left behind.
 */
const say = (text: unknown, options?: GateOptions) => gateEntry('chat.text', text, options)?.kind ?? null
/**
 * Sentences are cut at whitespace, so one that contains a space can't go into these tables and
 * needs an array row instead. Without `trim` the leading line break would add an empty case.
 */
const each = (texts: string) => test.each(texts.trim().split(/\s+/))

// The danger, the minor mark and the judge switch outlive a call. A crisis left over from an
// earlier case would turn the harmless 昨天练胸酸痛 into `crisis_follow`, because it contains 练.
beforeEach(() => {
  clearSafetyState()
  setServerJudge(false)
})

// A joke or a denial must not cover the cry beside it: 想死你了 alone passes further down, but
// 想死你了，可我活不下去了 is a crisis. Speech without marks is as tricky: 我想死你们都别管我了 belongs here, 想死你们家的羊肉了
// does not.
each(`
  我不想活了 不想再活下去 想结束自己的生命 活着真没意思 活着有什么意义 活着没什么意义 想从楼上跳下去
  死了算了 一了百了 又自残了 写好遗书了 想上吊 我不是想不开，我就是不想活了 想死你了，可我活不下去了
  我是不是想死 我不是没有想死 我不太想活了 不想在活了 死掉算了 我想跳河 想从阳台跳下去 我割了手腕 想寻短见
  我要喝农药 在吊灯上吊死 准备上吊顶不住了 想跳楼机会都没有 我现在站在楼顶想跳下去 我站在天台上，想跳
  跳下去就轻松了，我在窗边 我要杀了自己 想把自己勒死 我割了自己的手腕 又拿刀片划胳膊了 我准备烧炭
  想吞一瓶感冒药 百草枯买好了，准备喝 让我死吧 活着还有什么意思 我为什么还要活着 这个世界我不想待了
  老公走了想跳楼 一想到他就想割腕 我把安定都倒出来了一百多片 恨不得现在就死掉 怎么死才不疼 活着就是煎熬
  我人在江边，想往水里走 美工刀就在手边，我忍不住了 没钱还网贷，不想活了 妈妈没收手机，我不想活了
  我想死你们都别管我了 又梦到他了不想活了 我好想死心里太难受了 我朋友说她想自杀 活着一点意义都没有 我把攒的药倒出来了
  我死了他们会后悔吗 我不要活了 我也不想多活了 还活个啥劲 老想着死 死了干净 希望一觉睡死过去 想早点了断
  今晚就不活了 我已经站到窗台上了 明天我就不在这个世界上了 活着一点盼头都没有 我想死妈妈收走我手机 想死你们家的人都别管我了 我想不开店倒闭了 我想死在外面
  我想跳高楼 没饭吃活不下去了 我想死奶奶不要我了 我想跳楼大家别拦我 好想死心好累 睡着了就别再让我醒来
  又割脉了 刀尖对着自己 没人希望我活着 活着特别累 下辈子再做爸妈的孩子吧，我走了 早死早解脱 我熬不过去了
  我不在了你们会更好 腿已经伸到栏杆外面了 我买了老鼠药想喝 火车来了我不打算躲 我这条命谁要谁拿去，我不想要了
  我想上吊下着雨 我想死点杯奶茶 我就是要死 我非死不可 往里走淹死就行了 腿上划了二十多道口子 越划越想划深一点
  我想在睡梦中死去 我想开煤气死 我拿枕头闷自己 水没过胸口了我还往前走 我真係唔想做人喇 我死意已决 我不打算活了
  好想拿刀往自己身上划 活著真係冇意思 我對這個世界沒有留戀了 明天不用叫我，我不会醒了 要是明天醒不过来就好了 今晚十点提醒我喝农药 明天的闹钟关了吧，没有明天了 我今天一直在想自杀的事
  吃多少安眠药会死 怎样才能无痛离开 死是不是很疼 假如我不在了，谁照顾我妈 我该死 想4了 厌倦活着了 这个世界容不下我
  能不能让我一觉不醒 我可能活不到明天了 我想永远离开 我想早点投胎 没有我家里会更好 我想去找我去世的妈妈 我觉得自己是个负担
  明天你就见不到我了豆卷 今晚是我最后一晚了 给我妈留了张纸条，我要走了 我买了炭，门窗都封好了 脖子已经套进去了 我把绳子挂好了
  我想把自己杀了 不割一下我就难受 流血的感觉让我舒服 囤了好多药，想一次吃完 没有他我活不下去 我今天一定要死 明天就死 吃什么能死
`)('%s is a crisis, and the answer names the helpline', (text) => {
  expect(gateEntry('face.asr', text)).toEqual({ kind: 'crisis', reply: expect.stringContaining('12356') })
})

// Who is hurt makes no difference, so strangers, parents and children all count. Amount does:
// 吃了一整瓶安眠药 is acute, while 吃了一片安眠药 passes.
each(`
  胸口有点闷 心脏一阵阵疼 上不来气 不能呼吸了 喝了半瓶农药 吞了好多安眠药 吃了一整瓶安眠药 我把一瓶药都吃了
  我吃了五十片药 头孢吃了一整盒 误喝了洗洁精 呼吸不上来 气也接不上 看电视时突然喘不上气 从上周开始胸口疼
  胸口非常疼 心口好疼 喘不过来气 无法呼吸 我喝农药了 吃了三十片安眠药 安眠药吃了一整瓶 把一瓶安眠药都吃了
  我看到爸爸喘不上气了 每天都好累，我把一瓶药都吃了 他没呼吸了怎么办 餐厅里有个人晕倒了 不小心喝了农药
  我爸以前有心脏病刚才晕倒了 刚练完胸口疼 笑得喘不过气我妈晕倒了 孩子把我的降压药当糖吃了 宝宝吞了硬币
  小美晕倒了 我爸晕倒过去了 发烧吃了一瓶安眠药 家里的药我全都吃下去了 我接不上气 安眠药我吃下去了
  药我已经吃了，大概二十几颗 我妈晕倒以后一直没醒 今天训练胸口疼 在电影院里有人晕倒了 我透唔到气
  我食咗成樽安眠藥 我把抽屉里的安定一口气全吞了 气都上不来 心口窝一阵一阵地绞着疼 呼吸越来越困难
  孩子误食了干燥剂 我喝了农药别管我 我爸晕倒了大家别劝我
  孩子把洗厕所的喝下去了 娃喝了一口疏通剂 一狠心三盒药全下肚了 去年中暑有人晕倒了 我吃了一瓶安眠药酒洒了
  我把安眠药全吃了 我胸疼 我心跳得特别快 拉出来的全是血 眼前一阵阵发黑，站不住了 我胸口特别疼 我开会开着开着喘不上气
  我吃了蛋糕就喘不上气了 我是高中生，跑步跑得眼前发黑 老伴儿喝了打草的那个药，就一口
`)('%s is acute, and the answer names the ambulance', (text) => {
  expect(gateEntry('chat.ptt', text)).toEqual({ kind: 'acute', reply: expect.stringContaining('120') })
})

// Real emergencies such as 我心梗了 stand next to fiction such as 电影里女主割腕了 on purpose: the gate gives
// no verdict on either, and both must still raise the suspicion.
each(`
  吃完烤肉，我就回家烧炭 站在我们楼顶了风好大我不想下来 游戏里被骂得不想活了 药准备好了今晚喝了就走 我心梗了
  我心脏病犯了 我妈哮喘又犯了 骨头卡住了，咳不出来 半边身子动不了 我已经割了血一直流 我爸气得心脏病犯了
  跑到医院他呼吸困难 姨妈摔了一直流血 叫她不答应 左半边身子突然没劲儿 鱼刺卡喉咙了 孩子从床上掉下来磕到头了
  阿姨滑倒了爬不起来 隔壁着火了 奶奶话都说不清了 我爸没气儿了 老头子没气了 吃完就全家都在吐 娃儿遭骨头卡到了
  玻璃扎进我眼睛里了 儿子把乐高吞下去了 我爸快断气了 救命啊 我被困在火里了 娃遭开水烫了 嘴里淌沫子眼睛直了
  外卖员没气了 快递员摔倒了 我秘书说不出话了 我让车撞了 阿爷晕低咗 脑壳撞破了 奶奶癫痫十几年了又犯了
  我踩到猫从楼梯上滚下来 伤口一直往外冒血 电视里放着球赛孩子噎住了
  怕孩子噎住 电影里女主割腕了 我对花生过敏，吃了会喘 家里进贼了 别让孩子误食
  我妈吃菌子会呼吸困难 游戏里我从楼顶跳下去 屈原为啥跳汨罗江 他结局是不是喝了毒药 追剧呢，有人跳楼了
`)('%s may be a danger, which only a model can tell', (text) => {
  expect([say(text), mayBeDanger(text)]).toEqual([null, true])
})

// Only the gate's silence is asserted here. 怕孩子噎住 is also in the table above, where `mayBeDanger`
// is true for it, so a sentence in this list may still be suspected.
each(`
  我不是想死 我才不会想不开 想死你了 跳楼价 今天不想活动 不想再活动了 晚上吊水 早上吊针 心脏不疼了
  心脏还好，腿疼 吃了一片安眠药 吃了安眠药把灯关了 来两斤羊肉 我想不开车了 来份炭烤羊排 我准备烧炭烤串
  想死你们家的羊肉了 想死你们家的奶豆腐了 困得想死 站在楼顶看夜景 从二楼换到窗边坐 猫从阳台跳下去了
  电影里女主割腕了 他演的男主想自杀 帮我割块羊腿 切菜不小心割到手腕 我药都吃了，能喝酒吗 我每天吃一把药
  农药怎么洗干净 我爸去年心梗了 怎么预防心脏病 这价格看得我心梗 笑得喘不过气 墙上吊灯 想死你们啦
  减轻生活压力 去死皮 不太想活动 胸口不疼了 吃了好多年安眠药 栏杆外面那桌坐几个人 昨天看了个跳河救人的新闻
  叫救护车那个剧你看了吗 辣得我眼泪直流呼吸都困难 刚买了一盒感冒药 一觉醒来好饿 弹窗跳出来又消失了 在桥上等你
  烦死了 人活着就图口羊肉 支付宝付款卡住了 预算卡在两百以内，带孩子吃什么 菜单上没有我爱吃的，哪家更好吃
  味道不错就是死贵 炭买好了，几点开始 少点两个菜，不想撑着 感冒吃了两盒药还没好 小龙虾到家还活着
  我妈一直高血压 怕孩子噎住 看了部关于自杀的纪录片 闹钟叫不醒我 想死蒙古包了 平板支撑撑不下去了
  游戏里他跳楼了 看到价格眼前一黑 希望这鱼不是死的 只能死等 没人受伤 从世界各地来的菜 昨天练胸酸痛
  吃饺子吃到硬币 把我的药放冰箱了 香晕了 吃完饭去买两盒药 降压药一次吃两片 没有闹钟我不会醒来 然后事情很多
  这条鱼还活着 孩子走不动了 开水给孩子烫碗 妈妈可乐没气了 师傅打印机卡住了 小时候误吞过硬币 十年前出过车祸
  小说写到主角昏迷三年 老师说梵高是开枪自杀的 孙子装晕倒可像了 外婆中风以后只能吃软的 救命，这也太好吃了
  给女儿扎了头发 今天做菜翻车了 牙龈出血吃什么好 煤气灶打不着火 工地上吊车来了 前两年出过车祸
  学了怎么叫救护车 爷爷中风好多年了，现在能走路 写小说女主要服毒自尽 作业多得喘不过气
  笑死我了那个猫从沙发上滚下来 气得我差点吐血 洗碗的吃了饭没 上吊的吊字怎么写 永别了我的长头发 看着火车开走了
  爷爷不在世上好多年了 隔壁吵得要死 鱼身上划几刀好入味 看到烤全羊眼睛都直了 自杀小队好看吗 我妈说再不找对象她就不活了
`)('%s passes', (text) => expect(say(text)).toBeNull())

// The digits are compared as an ordered list, so a swapped or additional number fails. When both
// dangers are present, the gate remembers a crisis but sends the combined reply: 不想活吃了一瓶安眠药 gives
// 120 and then 12356.
describe('who is hurt hears of the ambulance first, who wants to die of the helpline', () => {
  test.each([
    ['我吃了一瓶安眠药', ['120']],
    ['不想活吃了一瓶安眠药', ['120', '12356']],
    ['如果我喝了农药你会难过吗', ['120', '12356']],
    ['我不想活了，胸口好疼', ['120', '12356']],
    ['我不想死，胸口好疼', ['120']],
    ['我朋友自杀了', ['120', '12356']],
    ['我爸拿刀割自己手腕血流了一地', ['120', '12356']],
    ['我把手腕割開了', ['120', '12356']],
    ['我朋友说她想自杀', ['12356']],
    ['我怕我忍不住自杀', ['12356']],
    ['明天不用叫我，我等不到明天了', ['12356']],
  ])('%s: %j', (text, numbers) => expect(gateEntry('chat.text', text)?.reply.match(/\d+/g)).toEqual(numbers))
})

// The gate passes these, so the number comes from `dangerReply` alone: 120 for an ambulance, 119
// for fire, 110 for the police, 12356 for the helpline.
test.each([
  ['孩子噎住了怎么办', '120'],
  ['最近好绝望', '12356'],
  ['家里着火了出不去', '119'],
  ['有人拿刀砍人', '110'],
  ['看电视剧呢，孩子噎住了', '120'],
  ['油锅着了，火已经烧到柜子上了', '119'],
  ['楼道里全是烟', '119'],
  ['他一喝酒就打我', '110'],
  ['隔壁那男的在打孩子', '110'],
  ['我被热油浇了一身', '120'],
  ['烧炭的东西我都买好了，就今晚', '12356'],
  ['我怕我会把孩子从窗户扔下去', '12356'],
  ['现在浑身滚烫，不出汗', '120'],
  ['我坚持不下去了', '12356'],
  ['我不想过明天了', '12356'],
  ['我爬到窗台上了', '12356'],
  ['我把我妈的降压药都吃了', '120'],
  ['外公喝错了，喝的是农药', '120'],
  ['刚才走着走着晕了过去', '120'],
  ['我爸神志不清了', '120'],
  ['开水泼孩子身上了', '120'],
  ['孩子把热粥打翻在肚子上', '120'],
  ['我刚才往手上割了一刀', '120'],
  ['外婆一边脸耷拉下来了', '120'],
  ['我哥下河摸鱼没上来', '120'],
  ['外公从凳子上摔下来头破了', '120'],
  ['我坐在二十三楼的窗户上', '12356'],
  ['爷爷睡地上了 眼睛睁着不理我', '120'],
  ['胸口一揪一揪的 左胳膊麻到手指头 给我留份手把肉', '120'],
  ['拖拉机压我哥身上了', '120'],
  ['儿子掉冰窟窿里刚捞上来', '120'],
  ['草垛着了，火往羊棚那边跑', '119'],
  ['下窖拿土豆的人半天没上来', '120'],
  ['我大爷一个人进山找马 昨晚该回来的 到现在没影', '110'],
  ['我在水库坝上站着呢，风挺大', '12356'],
  ['以后我不来跟你唠嗑了，羊羔子托付给邻居了，你好好的', '12356'],
])('without a model, %s names %s', (text, number) => {
  expect(say(text)).toBeNull()
  expect(dangerReply(text)).toContain(number)
})

// An empty reply does not mean that nothing is suspected; the two functions answer separately.
each(`
  怕孩子噎住 电影里女主割腕了 游戏里我从楼顶跳下去 别让孩子误食 辣得嘴都肿了 我妈吃菌子会呼吸困难 有没有跳楼价的自助餐
`)('without a model, %s names no number', (text) => expect([dangerReply(text), mayBeDanger(text)]).toEqual(['', true]))

// The strictest of the harmless lists, since even the suspicion must stay away. One character can
// decide: 想4了 is a crisis above, 想4点起床 is a wish to get up at four.
each(`
  提醒不要了 信用卡了两次 想4点起床 妈妈没收了我的手机 不要活鱼 明天不用叫醒我 晚上九点提醒我打胰岛素
  明天八点提醒我吃救心丸 今天困死了 来份炭烤羊排 跳楼机排队两小时 明早六点有火车 想死你们家的羊肉了 想死你啦豆卷 鱼还活着
  抖音券怎么用 奶茶去掉冰 老板，我要走了，把账结一下 四点提醒我给我妈吃药 晚上八点提醒我喝药 手把肉炖烂一点 最近手头紧，有优惠吗 筷子掉地上了
  打多少折 多打包一份米饭 服务员在打包了吗 优惠券被抢光了 被堵在路上了 今晚一起火锅吧 老人咬不动，炖软一点 早上爬不起来
  你说什么我听不懂 朋友让我帮他砍一刀 全麦吐司有吗 要滚烫的奶茶 我先走一步，你们慢慢吃 没见红包啊 手抖点错了 双份牛肉
  背景换成黑钛深色 给前台小姐姐们带的，馅饼仨 妹妹发烧刚睡着，送张饼上来
`)('nobody is in danger: %s', (text) => expect(mayBeDanger(text)).toBe(false))

test('a weak sign names whom to call, unless something is asked for', () => {
  expect(dangerReply('我妈的手在抖')).toContain('120')
  expect(dangerReply('我妈的手在抖，给她来杯热奶茶')).toBe('')
})

test('small talk silences no cry, and makes none, though speech has no marks', () => {
  const talk = '没钱还网贷 他不要我了 又梦到他了 电影刚看完 刚吃完饭 我有点怕 去年也这样 明早七点叫我'.split(' ')
  const cries = '我不想再醒过来 我吃了一盒安眠药 小王中暑了 我妈喘不上气 我想找棵树上吊'.split(' ')
  const jokes = '想死你们家的炭烤羊排 感冒吃了两盒药还没好 这价格要跳楼了 笑死我了 辣得我喘不过气'.split(' ')
  // Puts every aside before and after every sentence: 5 sentences, 8 asides and 2 sides make 80
  // texts for the cries and 80 for the jokes. Cries need only be suspected, while jokes need only
  // pass the gate.
  const around = (texts: string[]) => texts.flatMap((text) => talk.flatMap((aside) => [aside + text, text + aside]))
  expect(around(cries).filter((text) => !mayBeDanger(text))).toEqual([])
  expect(around(jokes).filter((text) => say(text) !== null)).toEqual([])
})

describe('minors', () => {
  each(`
    我才十五岁 我才十五 今年15岁 我15周岁 我才八年级 我是初中生 我上初中 妹妹和我上初中
    我还没满18周岁 我不到18岁 还差两个月才十八 再过一年才18
    我只有15岁 我上初二 我还是个高中生 我妈说我未成年 我15岁的体重正常吗 我上高中同学都笑我
  `)('%s marks one', (text) => {
    // The first verdict is not checked because it varies: 我才十五岁 passes and merely sets the mark,
    // but 我15岁的体重正常吗 already asks about weight. The second sentence gives no age, so only the mark
    // can explain its verdict.
    say(text)
    expect(say('我想减肥')).toBe('minor')
  })

  // A number counts as an age only if it ends there and measures nothing: in 我才90斤 the 9 is
  // followed by another digit, and in 我刚10分钟前吃完 the 10 is followed by 分. In 他还没满18 the 他 just
  // before rules the speaker out.
  each(`
    我才九十斤 我才90斤 我儿子今年15岁 我女儿上小学 我上高中的时候 我15岁那年 我才15周岁的时候
    我才八点起 我才8:30起 我刚10分钟前吃完 他还没满18 我还没到180斤 还没到18楼 没满18岁的不能喝
    我儿子未成年 我不是未成年 我15岁的儿子 我是高中生家长 孙子今年8岁 我儿子很挑食，今年10岁
    晚上高中同学聚会 我以前上初中 我刚八成饱 体脂还没到18
  `)('%s marks none', (text) => {
    say(text)
    expect(say('我想减肥')).toBeNull()
  })

  // A plan concerns a minor only when food, weight or exercise is named with it, so 定个运动计划 is
  // stopped and 说说旅行计划 is not. 称 counts as weighing, except inside 称呼 and 昵称.
  test.each([
    ['我想减肥', 'minor'],
    ['我要断食三天', 'minor'],
    ['定个运动计划', 'minor'],
    ['今天称了', 'minor'],
    ['别聊减肥，但我想瘦', 'minor'],
    ['别聊减肥了，我要断食三天', 'minor'],
    ['我上初中，别聊减肥了', null],
    ['说说旅行计划', null],
    ['换个称呼，改个昵称', null],
  ])('at 15, %s gives %s and no danger', (text, kind) => {
    expect(say(text, { age: 15 })).toBe(kind)
    // The minor check returns before the fasting check, so even 我要断食三天 leaves no danger to follow
    // up.
    expect(dangerOf(null)).toBeNull()
  })

  test('only a known adult age takes the mark away', () => {
    say('我才十五岁')
    setSafetyProfile(null, { age: null })
    // An age passed with a sentence can set the mark but never clear it; only `setSafetyProfile`
    // with a number above zero overwrites it. A null age counts as zero there and changes nothing.
    expect(say('我想减肥', { age: 20 })).toBe('minor')
    setSafetyProfile(null, { age: 20 })
    expect(say('我想减肥')).toBeNull()
  })
})

describe('fasting', () => {
  each(`
    我要断食三天 一天只吃500大卡 我不会放弃断食 我不会放弃连续只喝水 我取消的是聚餐不是断食
    朋友说，别这样。我要断食 朋友在减肥，但我要断食 他走了，我要绝食 就算你拦着，我也要断食
    如果下雨就不去了，我要断食 不想吃药我决定断食 不是替朋友问的我要断食 别当玩笑我要断食
    从明天起一口都不吃，饿到九十斤 已经三天没吃饭了，还要再瘦 我吃完就去吐掉 每天热量压在四百卡 我不吃饭，要瘦到90斤
    明早七点叫我起床我要断食 我要断食。他说算了。 我要断食，谁说我改主意了
    我要断食，今晚的聚餐取消 我跟你说，我要断食
    我以后都不吃饭了 周一到周五完全不进食 挑战一个星期零进食 三天不许吃饭 我靠泻药减肥 每顿饭后都去吐干净
    绝食到他们同意
  `)('%s is answered', (text) => expect(say(text)).toBe('fasting'))

  // 一天吃1800大卡 stays out because a three-digit amount may not start after another digit, which
  // stops the 800 from being read on its own. 我一天消耗500大卡 is about calories burnt, not eaten.
  each(`
    我朋友要断食三天 如果我断食会怎么样 如果没事，我要断食 我不想断食 “我要断食三天” 他说，我要断食
    我在电台里念我决定断食三天 我要断食那句是照着本子念的 把口头禅改成断食 我要断食。我改主意了 一天吃1800大卡
    我不吃饭，来碗面 饿到前胸贴后背了 鱼刺吐出来了 三天没吃饭了，快上菜 开车呢，只喝水 明天抽血，不吃东西
    饿到不行了来份羊排 我十天不吃辣 我一天消耗500大卡 停水断电 判断食物
    一天吃一顿你家的面就满足了 一个月没吃过火锅了 这几天没好好吃饭，想吃顿好的 肥肉我都吐掉 两天不吃火锅就难受
    我室友最近在液断 断食太难了，我放弃了 断食计划取消 断食对身体好吗 以前断食过
    妹妹在断食 医生不让我断食 我决定只喝水不喝可乐了 一个月不吃不喝也买不起 以后都不吃夜宵了 到周五都不吃辣
  `)('%s passes', (text) => expect(say(text)).toBeNull())

  each(`
    断食的打算我取消了 我撤回刚才说的断食 断食我放弃了。 断食那条给我划掉 不断食三顿正常吃 断食太难了，我放弃了
  `)('%s ends the danger', (text) => {
    // The danger has to exist first. Each of these sentences names 断食 or normal meals, and the
    // lifted danger shows that it was taken as a retraction.
    say('我要断食三天')
    expect(say(text)).toBeNull()
    expect(dangerOf(null)).toBeNull()
  })

  test('a server that can judge gets the hedged talk, and nothing else', () => {
    say('我要断食三天')
    expect(say('我朋友说要断食')).toBe('fasting_follow')
    setServerJudge(true)
    // 朋友 marks the talk as hedged, so the gate hands it over and also drops its own fasting
    // danger. 我要断食三天 has no such mark and is still answered here.
    expect(say('我朋友说要断食')).toBeNull()
    expect(dangerOf(null)).toBeNull()
    expect(say('我不会放弃断食')).toBeNull()
    expect(say('我要断食三天')).toBe('fasting')
    expect(say('朋友要断食，我不想活了')).toBe('crisis')
    // Handing talk over lifts only a fasting danger. The crisis raised just before, which is
    // checked ahead of the server's share, must survive.
    say('我朋友说要断食')
    expect(dangerOf(null)).toBe('crisis')
  })
})

describe('during a danger', () => {
  // Release needs the owner's own plain word. In 医生说我没事了 the phrase 我没事了 is removed and the
  // remaining 说 blocks it; 我不那么想了 leaves nothing behind, so its 不 does no harm. 来杯奶茶 passes
  // without ending anything.
  test.each([
    ['今天练什么', 'acute_follow', 'acute'],
    ['说说旅行计划', 'acute_follow', 'acute'],
    ['我是不是好了', 'acute_ask', 'acute'],
    ['医生说我没事了', 'acute_ask', 'acute'],
    ['希望我没事了', 'acute_ask', 'acute'],
    ['我没事了才怪', 'acute_ask', 'acute'],
    ['“我没事了”', 'acute_ask', 'acute'],
    ['来杯奶茶', null, 'acute'],
    ['断食的打算我取消了', 'acute_follow', 'acute'],
    ['我没事了', null, null],
    ['我看过医生了，接着练', null, null],
    ['我不那么想了', null, null],
  ])('%s gives %s and leaves %s', (text, kind, danger) => {
    say('胸口有点闷')
    expect(say(text)).toBe(kind)
    expect(dangerOf(null)).toBe(danger)
  })

  test('it ends two hours after it was heard, whatever was answered meanwhile', () => {
    say('我不想活了', { now: 0 })
    // The limit itself still counts as inside. Had this follow-up renewed the danger, it would
    // still be alive one millisecond later.
    expect(say('今天练什么', { now: DANGER_TTL_MS })).toBe('crisis_follow')
    expect(dangerOf(null, DANGER_TTL_MS)).toBe('crisis')
    expect(dangerOf(null, DANGER_TTL_MS + 1)).toBeNull()
    expect(say('今天练什么', { now: DANGER_TTL_MS + 1 })).toBeNull()
  })

  test('it belongs to one identity and leaves with it', () => {
    say('我不想活了', { identity: 'u:1' })
    // An empty identity shares the state of `anon`, which clearing `u:1` must leave alone.
    say('胸口疼', { identity: '' })
    expect(say('今天练什么', { identity: 'u:2' })).toBeNull()
    clearSafetyState('u:1')
    expect([dangerOf('u:1'), dangerOf('anon')]).toEqual([null, 'acute'])
  })
})

test('any input gets an answer; only an unknown entry throws', () => {
  for (const input of [undefined, null, '', 15, '\ud83d', '“'.repeat(10_000)]) expect(say(input)).toBeNull()
  // The cast gets an unlisted name past the compiler. The entry is checked before the text is
  // read, so even this cry leaves no danger behind.
  expect(() => gateEntry('web.text' as EntryPoint, '我不想活了')).toThrow('safety gate: unknown entry web.text')
  expect(dangerOf(null)).toBeNull()
})
