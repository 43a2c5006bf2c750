// A stretch in which the companion keeps silent and only writes. The user begins and ends it in words;
// it is never stored.

let on = false

export const quietSessionOn = (): boolean => on

export function setQuietSession(next: boolean): boolean {
  on = next
  return on
}
