import { Asset } from 'expo-asset'
import type { MediaSource } from '../contract'

/** The address at which the page loads a picture or sound, also one shipped with the app. */
export function addressOf(source: MediaSource): string {
  if (typeof source === 'string') return source
  if (typeof source === 'number') return Asset.fromModule(source).uri
  return source.uri
}
