import { query, req, segment, sent } from './request'

export interface SkillStep {
  do: string
  text?: string
  title?: string
  at?: string
  in_minutes?: number
  day?: string
  page?: string
  hour?: number
  minute?: number
}

/** Made by the server, kept and shared as it came. */
export interface SkillRecipe {
  name?: string
  triggers: string[]
  steps: SkillStep[]
  [more: string]: unknown
}

export interface TeachReply {
  ok?: boolean
  /** The question that tells the recipe back to the user. */
  confirm?: string
  recipe?: SkillRecipe
  /** Why this can't be learned. */
  hint?: string
}

export interface SquareSkill {
  id: string
  name?: string
  recipe?: SkillRecipe
  author?: { name?: string } | null
  likes?: number
  liked?: boolean
  adopts?: number
  mine?: boolean
}

const PATH = '/api/doujuan/skills'

const act = async <T>(squareId: string, action: string, body?: object) =>
  req<T>(`${PATH}/square/${segment(squareId)}/${action}`, sent('POST', body))

export const skillsFlags = () => req<{ skills?: boolean; square?: boolean }>(`${PATH}/flags`, { timeoutMs: 8000 })

export const skillsTeach = (text: string) =>
  req<TeachReply>(`${PATH}/teach`, { ...sent('POST', { text }), timeoutMs: 20_000 })

export const skillsSquare = (sort: 'hot' | 'new' = 'hot', before?: string | null) =>
  req<{ skills?: SquareSkill[] }>(`${PATH}/square${query({ sort, before })}`)

export const skillsShare = (recipe: SkillRecipe) => req(`${PATH}/square`, sent('POST', { recipe }))

export const skillsLike = (squareId: string) => act<{ liked?: boolean; likes?: number }>(squareId, 'like')
export const skillsAdopt = (squareId: string) => act<{ recipe?: SkillRecipe }>(squareId, 'adopt')
export const skillsReport = (squareId: string, reason = 'other') => act(squareId, 'report', { reason })
