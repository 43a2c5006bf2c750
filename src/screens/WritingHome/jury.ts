import type { JuryItem } from '@/api/jury'
import { encode } from '@/api/request'
import { APP_VERSION } from '@/api/server'

/** A tie is told as "for". */
export function voteLine({ ai_for, ai_against, human_votes }: JuryItem): string {
  const most = ai_against > ai_for ? `${ai_against} 个反对` : `${ai_for} 个赞成`
  return `100 个 AI 里 ${most}${human_votes ? ` · ${human_votes} 人投了票` : ''}`
}

/** The page of a topic; without an id, the jury's front page. */
export const juryPage = (id: string) => ({
  title: '大家在说',
  path: `/j${id && `/${encode(id)}`}?src=app&av=${APP_VERSION}`,
})
