/** Names the records of one user; a guest's records have one name of their own. */
export type Identity = string

export const GUEST: Identity = 'guest'

export const identityOf = (user: { id?: string | number | null } | null | undefined): Identity =>
  user?.id ? `u:${user.id}` : GUEST
