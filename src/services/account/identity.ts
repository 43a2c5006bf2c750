/** Names the records of one user; a guest's records have one name of their own. */
export type Identity = string

export const GUEST: Identity = 'guest'

/** Whoever uses the app; a guest has no id. */
export type Someone = { id?: string | number | null } | null | undefined

export const identityOf = (user: Someone): Identity => (user?.id ? `u:${user.id}` : GUEST)

/** The keys to remove with an account: its own, and the one that all users once shared. A guest's own record stays. */
export const accountKeys = (key: string, owner: Identity): string[] =>
  owner === GUEST ? [key] : [key, `${key}:${owner}`]

/** Accounts deleted in this run. Their stores write nothing more: a turn that ends late would bring the data back. */
export const deletedAccounts = new Set<Identity>()
