// When the editor stops showing a file import as busy, and what it then says.

export interface ImportEnd {
  end: boolean
  info?: string
}

const OFFLINE = '文件存在手机里了，联网后自动读进来。'
const NEED_LOGIN = '登录过期了，文件先存在手机里，重新登录后自动读进来。'
const DROPPED = '这篇没能存上服务器，文件没读进来，再传一次试试。'

/** `mine`: the outbox event is about the editor's own draft; `type`: which kind of step it was. */
export function importBusyEnd({ kind, mine, type }: { kind: string; mine?: boolean; type?: string }): ImportEnd {
  const ownImport = mine && type === 'import'
  switch (kind) {
    case 'offline':
      return { end: true, info: OFFLINE }
    case 'need_login':
      return { end: true, info: NEED_LOGIN }
    case 'idle':
      return { end: true }
    case 'dropped':
      if (ownImport) return { end: true }
      return mine ? { end: true, info: DROPPED } : { end: false }
    case 'done':
      return { end: Boolean(ownImport) }
    default:
      return { end: false }
  }
}

export const importBusyEndSnap = (snapshot: { needLogin?: boolean } | null | undefined): ImportEnd =>
  snapshot?.needLogin === true ? { end: true, info: NEED_LOGIN } : { end: false }
