import { CLAUSE_MARKS } from '@/companion/language/clauses'

// How the word lists of this folder are read. Each line joins groups of words that mean the same:
//
//   心脏 + 疼 痛          directly, or with particles: 心脏疼, 心脏突然好疼
//   活着 … 累 没意思      with a few words of the same clause in between that deny nothing: 活着真的太累
//   炭 …… 窗              with anything in between, also a pause: 炭点上了，窗也关了
//   楼顶 & 跳             the same in either order: 想跳，我在楼顶
//
// To have another word heard, put it beside those that mean the same. 跳[河江] is short for 跳河 跳江.

/** 没人, 不停, 不如, 特别 and 是不是 deny nothing. */
const DENIES_NOTHING = '[是会]不|不[停断小知敢由想要如]|没[人力完]|[特分个]别|别人'

const FURTHER = '.{0,14}'

const SIGNS: Record<string, string> = {
  '+': '[了着过得的都也又就再还快很好真太死伤掉上我个子被去突然像已经刚才一直现在有点些下完一阵非常特发整]{0,4}',
  '…': `(?:[^不没别${CLAUSE_MARKS}]|${DENIES_NOTHING}){0,8}`,
  '……': FURTHER,
  '&': FURTHER,
}

const partOf = (words: string) => SIGNS[words] ?? `(?:${words.replace(/ +/g, '|')})`

export function ideas(list: string): RegExp {
  const lines = list.trim().split(/\s*\n\s*/)
  const forms = lines.flatMap((idea) => {
    const parts = idea.split(/ +(…+|[+&]) +/).map(partOf)
    return idea.includes(' & ') ? [parts.join(''), parts.reverse().join('')] : parts.join('')
  })
  return new RegExp(forms.join('|'))
}
