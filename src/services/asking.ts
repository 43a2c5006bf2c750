import { errorText } from '@/lib/errorText'
import { dialogs } from '@/platform/dialogs'

export const tell = (title: string, message: string): void => void dialogs.show({ title, message })

/** Asks before a step that can't be taken back. */
export async function confirmed(title: string, message: string, yes: string): Promise<boolean> {
  const buttons = [
    { text: '再想想', style: 'cancel' },
    { text: yes, style: 'destructive' },
  ] as const
  return (await dialogs.show({ title, message, buttons: [...buttons] })) === 1
}

/** Runs a step and tells the user when it fails. True when it went through. */
export async function attempt(failedTitle: string, step: () => Promise<unknown>): Promise<boolean> {
  try {
    await step()
    return true
  } catch (error) {
    tell(failedTitle, errorText(error))
    return false
  }
}
