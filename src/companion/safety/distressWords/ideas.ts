import { CLAUSE_MARKS } from '@/companion/language/clauses'

// How the word lists of this folder are read. Each line is one idea in plain words. Words that mean the same stand
// side by side; a sign joins one group of them to the next:
//
//   心脏 + 疼 痛          directly, or with particles: 心脏疼, 心脏好疼
//   活着 … 累 没意思      with a few words of the same clause in between that deny nothing: 活着真的太累
//   炭 …… 窗              the same, also over a pause: 炭点上了，窗也关了
//
// To have another word heard, put it beside those that mean the same.

/** 呼吸不困难 denies the danger; 没人, 不停, 特别 and 是不是 deny nothing. */
const DENIES_NOTHING = '是不|不[停断小知敢由想要]|没[人力完]|[特分个]别|别人'

const SIGNS: Record<string, string> = {
  '+': '[了着过得的都也又就再还快很好真太死伤掉上我个]{0,4}',
  '…': `(?:[^不没别${CLAUSE_MARKS}]|${DENIES_NOTHING}){0,8}`,
  '……': `(?:[^不没别]|${DENIES_NOTHING}){0,12}`,
}

/** The pattern of a list. `signs` can give a sign another reach. */
export function ideas(list: string, signs: Record<string, string> = {}): string {
  const reach = { ...SIGNS, ...signs }
  const partOf = (words: string) => reach[words] ?? `(?:${words.replace(/ +/g, '|')})`
  const patternOf = (idea: string) => idea.split(/ +(…+|[+]) +/).map(partOf)
  const lines = list.trim().split(/\s*\n\s*/)
  return lines.map((idea) => patternOf(idea).join('')).join('|')
}

/** Whoever else may be in danger. */
export const PERSON = [
  '有人 有个人 客人 顾客 老人 病人 工人 老太太 老头 老伴 老公 丈夫 妻子 爱人 媳妇 对象 女孩 男孩',
  '孩子 小孩 娃 宝宝 宝贝 婴儿 儿子 闺女 女儿 孙 甥 妈 爸 爹 娘 父亲 母亲 爷 奶奶 姥 外公 公公 婆 岳父 岳母',
  '哥 姐 弟 妹 姨 舅 姑 叔 伯 友 闺蜜 同学 同事 同桌 邻居 服务员 店员 厨师 师傅 司机 老师 学生 他 她',
].join(' ')
