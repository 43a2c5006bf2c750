import type { Dialogs, Documents, Files, Pictures } from '@/platform/contract'
import type { MicQueue } from '@/services/listening/micQueue'
import type { RouteParams } from '@/services/navigation'
import type { Outbox } from '@/services/writing/outbox/outbox'

/** What the editor does beyond its own state and the server's endpoints. */
export interface Effects {
  outbox: Outbox
  mic: MicQueue
  ask: Dialogs['show']
  documents: Documents
  pictures: Pictures
  files: Pick<Files, 'readBase64' | 'remove'>
  /** 豆卷 says a line. */
  say(line: string): void
  hush(): void
  /** Opens the sign-in above the editor. */
  signIn(): void
  /**
   * Both put another screen in the editor's place. The avatar maker leads back to an editor with these parameters. The
   * post's id is "" when the phone could not learn it.
   */
  toAvatarMaker(nickname: string, params: RouteParams['WritingEditor']): void
  toPublished(postId: string): void
}

/** The question before something that can't be undone. */
export async function confirmed(
  ask: Effects['ask'],
  { yes, ...question }: { title: string; message?: string; yes: string },
  style: 'destructive' | 'default' = 'destructive',
): Promise<boolean> {
  const buttons = [{ text: '再想想', style: 'cancel' } as const, { text: yes, style }]
  return (await ask({ ...question, buttons })) === 1
}
