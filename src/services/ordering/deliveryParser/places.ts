// Words of places, and what a rider is told beside an address. The form and the companion know them.

const NUMBER = '[A-Za-z0-9０-９零〇一二两三四五六七八九十百]+'

/** Its last word tells what a place is. Of a road alone much else is said: 路滑. */
const KIND = [
  '(?:[路街巷]|胡同|大道)(?=\\s*[\\d一二三四五六七八九十东南西北中]|$)',
  '[小发业]区|村|[花公]园|家园|苑|庭|公寓|大厦|大楼|写字楼|[东南西北]楼|广场|中心|酒店|饭店|宾馆|民宿|客栈|旅[馆社]|招待所|商场|超市|银行|公司|食堂|餐厅|营业厅',
  '小学|中学|大学|附[中小]|学校|幼儿园|[一二三四五六七八九十](?:中(?![间午心])|院)|医院|学院|法院|影院|剧院|保健院|养老院',
  '(?<![住出转入])院(?![子里墙])|(?:(?<!一)[站馆寺庙宫园厂城府]|[场店堂库](?<=.{4}))(?=$|[前后里外东南西北对旁门\\d一二三四五六七八九十])|[物儿流业技]园|嘎查|苏木|敖包|工地|服务区',
  '政府|办事处|管理处|[局所](?![有以谓部面])|[车铁]站|加油站|机场|航站楼|图书馆|体育馆|博物馆',
  `${NUMBER}(?:号[院楼]?(?![门口梯柜桌线座格])|[栋幢座区期])`,
].join('|')
/** No name holds one of these: 发票抬头写公司. */
const NAME = '[^写说打找等了吗呢没不在有是我去给把叫跟让请别再要那到的你他她它哪很只留又真怎，,。]*?'
/** 公司 alone is too short for a name. */
const NAMED_PLACE = new RegExp(`^${NAME}(?:${KIND})(?<=.{3})`)

/** The place with a name of its own with which a text begins, as 税务局 or 幸福小区. */
export const namedPlace = (text: string): string => NAMED_PLACE.exec(text)?.[0] ?? ''

/** What there is in and before any house. */
export const AT_THE_DOOR =
  '门[禁铃卡口岗卫把]|[东南西北前后侧正大]门|大[厅堂]|前台|传达室|会议室|驿站|电梯|物业|保安室?|密码|取餐柜|柜子?|隔壁|[顶底][楼层]|楼[上下]|对面|床[边头]'
const FOR_THE_RIDER = new RegExp(
  [
    AT_THE_DOOR,
    '^到了.|门(?![牌诊店])|(?<![号尺])码|[敲挂搁喊推爬塞扔拐坑堵铃响锁梯狗猫睡进绕]|按(?![这时照原错])|穿|尾号|车牌|代收|收$|(?<![多少])放(?![点多少学假心香])|找[^到的]|存在|交给|说一声',
    '[东南西北左右][边侧手转拐]|[后前里外]头|最[里外]|边上|路边|旁边|附近|挨着|靠[里外近]|尽头|中间|楼[道下层]|地下|车库|那栋|口',
    '打.{0,3}(?:电话|座机)|[短发].?信|底下|[上下出]来|[来去下][拿取]|下楼|接一?[下我]|签收|登记|床号|病[房床]|邻居|那户|多等|等[我你](?![想看])',
  ].join('|'),
)
/** 放点香菜 is for the kitchen. */
const NOT_FOR_THE_RIDER =
  /(?:[吗呢没？?]|[对是错]吧)$|多[久少]|几点|哪[有条里儿家]|推荐|是不是|^(?:收[货件]人|联系人|名字)|^(?:帮我|把)*电话[是改换留写也都没对不]|[不没][变动改错]|对的$|餐具|筷|发票|抬头|口味|[辣糖盐醋葱蒜]|孜然|过敏|(?<![蔬卖])菜(?!鸟)/

export const isForOthers = (clause: string) => NOT_FOR_THE_RIDER.test(clause)
/** 放门口, 门禁密码2580, 孩子睡了 */
export const isForRider = (clause: string) => FOR_THE_RIDER.test(clause) && !isForOthers(clause)
