import { cutText } from '@/lib/text'

// The user's chosen form of address, live and on its own: texts made outside the screens, such as
// the line of an alarm's notification, apply it without loading the preferences.

const DEFAULT = '主人'

let form = ''

/** Only the preference store calls this, after its load and after every change. */
export function syncCall(text?: string | null): void {
  const call = cutText((text ?? '').trim().replace(/[「」"'“”]/g, ''), 8)
  form = call === DEFAULT ? '' : call
}

export const callMe = () => form || DEFAULT

export const withCall = (text: string) => text.replaceAll(DEFAULT, callMe)
