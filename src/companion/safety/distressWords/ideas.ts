import { CLAUSE_MARKS } from '@/companion/language/clauses'

// How the word lists of this folder are read. Each line is one idea in plain words. Words that mean the same stand
// side by side; a sign joins one group of them to the next:
//
//   心脏 + 疼 痛          directly, or with particles: 心脏疼, 心脏突然好疼
//   活着 … 累 没意思      with a few words of the same clause in between that deny nothing: 活着真的太累
//   炭 …… 窗              the same, also over a pause: 炭点上了，窗也关了
//
// To have another word heard, put it beside those that mean the same. 跳[河江] is short for 跳河 跳江.

/** 呼吸不困难 denies the danger; 没人, 不停, 特别 and 是不是 deny nothing. */
const DENIES_NOTHING = '是不|不[停断小知敢由想要]|没[人力完]|[特分个]别|别人'

const SIGNS: Record<string, string> = {
  '+': '[了着过得的都也又就再还快很好真太死伤掉上我个子被遭突然像已经刚才一直现在有点下完]{0,4}',
  '…': `(?:[^不没别${CLAUSE_MARKS}]|${DENIES_NOTHING}){0,8}`,
  '……': `(?:[^不没别]|${DENIES_NOTHING}){0,12}`,
}

/** The pattern of a list. `signs` can give a sign another reach. */
export function ideas(list: string, signs: Record<string, string> = {}): string {
  const reach = { ...SIGNS, ...signs }
  const partOf = (words: string) => reach[words] ?? `(?:${words.replace(/ +/g, '|')})`
  // Neighbours that begin alike share their first group: it is long, and searched for once.
  const endings = new Map<string, string[]>()
  for (const idea of list.trim().split(/\s*\n\s*/)) {
    const [first = '', ...rest] = idea.split(/ +(…+|[+]) +/).map(partOf)
    endings.set(first, [...(endings.get(first) ?? []), rest.join('')])
  }
  return [...endings].map(([first, rest]) => `${first}(?:${rest.join('|')})`).join('|')
}

/** Whoever else may be in danger. */
export const PERSON = [
  '有人 客人 老人 病人 工人 男人 女人 路人 家人 爱人 个人 顾客 老伴 老头 老汉 老太 丈夫 媳妇 对象 小伙 宝宝 宝贝 婴儿',
  '妻 孩 娃 孙 甥 妈 爸 爹 娘 爷 姥 婆 哥 姐 弟 妹 姨 舅 姑 叔 伯 友 他 她 父亲 母亲 奶奶 公公 外公 老公 岳父 岳母',
  '儿子 女儿 闺女 闺蜜 邻居 同学 同事 同桌 学生 服务员 店员 店长 老板 经理 保安 骑手 厨师 老师 师傅 司机',
  '先生 太太 家属 女婿 嫂 媳 侄 囡 崽 丫头 小子 家伙 老大 老二 双胞胎 孕妇 亲家 阿公 阿嬷 老豆 家那位 那口子',
  '女的 男的 男生 女生 新郎 伴郎 大汉 醉汉 流浪汉 胖子 年轻人 行人 陌生人 的人 那人 这人 两人 乘客 客户 同伴 房东 租客',
  '领导 主任 校长 班长 组长 队长 教练 助理 秘书 学徒 实习生 保姆 宿管 门卫 工头 民工 员工 环卫工 大厨 厨子 主播 辅导员',
  '外卖员 快递员 收银员 保洁员 消防员 驾驶员 售货员 队员 (?:医生|护士|警察)(?![说讲让叫问给])',
  '[老小][王李张刘陈杨赵周吴徐孙朱胡郭何林罗郑梁谢宋唐许邓]',
].join(' ')
