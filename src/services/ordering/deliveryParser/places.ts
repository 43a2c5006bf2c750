// Words of places, and what a rider is told beside an address. The form and the companion know them.

const NUMBER = '[A-Za-z0-9０-９零〇一二两三四五六七八九十百]+'

/** Its last word tells what a place is. Of a road alone much else is said: 路滑. */
const KIND = [
  '(?:[路街巷]|胡同|大道)(?=\\s*[\\d一二三四五六七八九十东南西北中]|$)',
  '[小发业]区|村|[花公]园|家园|苑|庭|公寓|大厦|大楼|写字楼|家属[楼院]|[东南西北]楼|广场|中心|酒店|饭店|宾馆|民宿|客栈|旅[馆社]|招待所|商场|超市|银行|公司|食堂|餐厅|营业厅',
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

const NUMBERED =
  /(?:[路街巷道院区村镇园苑厦寓场号栋幢楼]|胡同|单元|公寓).*\d|\d.*(?:[号栋幢楼室]|单元)|[一二三四五六七八九十]+[号栋幢]|[A-Za-z]座/
export const isNumbered = (place: string) => NUMBERED.test(place)
/** Each guest means another one. */
export const VAGUE = '(?:家|公司|单位|办公室|学校|宿舍|酒店|医院)'
const NAME_AND_ROOM = new RegExp(`^(?!.{0,2}${VAGUE})\\D{2}.*(?<!\\d)\\d{3,5}(?!\\d)`)
/** What a rider can find: 花园街23号 and 望京SOHO 1205, but neither 公司 nor 公司1205. */
export const canBeFound = (place: string) => isNumbered(place) || namedPlace(place) !== '' || NAME_AND_ROOM.test(place)

/** 别放花生 is for the kitchen, and 别放奶箱 isn't. */
const LEFT_OUT =
  '(?:别|不要)放(?:[姜油酱虾蛋]|花[生椒]|芝[麻士]|奶(?![箱奶])|孜然|坚果|洋葱|胡[椒萝]|[味鸡][精蛋]|海鲜|韭菜|芹菜|番茄|黄瓜|豆角)'
const FOR_THE_RIDER = new RegExp(
  [
    `^(?!${LEFT_OUT})(?:别|不要|就|没人)*[放搁挂](?![了点些多少大下学假暑寒心松弃完辣盐糖醋葱蒜香])`,
    '放.{0,4}(?:门|台|柜)|[代签]收|[交给](?:保安|前台|门卫|邻居|物业)',
    '(?:码|门禁|尾号).{0,4}[\\dA-Za-z零〇一二三四五六七八九]{3}|[铁门大]门[铃禁卡岗卫]?|敲|多等|送上[楼来]',
    '到了?.{0,6}(?:打.{0,2}电话|联系|[喊叫找]我?|说一声|(?:告诉|通知)我|发.{0,2}信)|^(?:[给帮]我|提前|别|不[要用])*(?:打.{0,2}电话|电话联系|联系我)',
    '[下出][楼来去].?[取拿接]|[我来去][去来下]?[取拿]$',
    '[东南西北前后侧正]门|传达室|门[口铃禁卡岗卫]|前台|保安|物业|驿站|大[厅堂]|楼[下上道梯]|电梯',
    '会议室|办公室|旁边|对面|附近|隔壁|靠[近着里外]|[左右][边手转拐]|[最尽][里外头]|有狗|[孩宝娃人].{0,3}睡|没人',
  ].join('|'),
)

/** 放门口, 门禁密码2580, 到了打电话 */
export const isForRider = (clause: string) => FOR_THE_RIDER.test(clause) && !/[吗么没？?]$/.test(clause)
