import { settings } from '@/constants/settings'
import { base64ToBytes, bytesToBase64 } from '@/lib/base64'
import { joinBytes } from '@/lib/bytes'
import { ToldError } from '@/lib/errorText'
import { randomPart } from '@/lib/ids'
import { pause } from '@/lib/pause'
import { type AigcIds, type AigcMetadata, injectPngAigcMetadataBytes } from '@/lib/png'
import { socialShare } from '@/native/socialShare'
import { files } from '@/platform/files'
import { sharing } from '@/platform/sharing'

// The one road by which pictures, films and texts leave for other apps.

export interface ShareResult {
  method: 'official_sdk' | 'system_share_fallback' | 'text'
  /** The social channel that was served; null for the system's share sheet. */
  channel?: string | null
  /** What the platform reports about a shared text. */
  action?: string | null
}

/** Callers add their own query. */
export const APP_DOWNLOAD_URL = `https://${settings.siteHost}/download`

const TITLE = '分享岚禾内容'

export async function shareLocalMedia({
  uri,
  mimeType = 'application/octet-stream',
  title = TITLE,
  preferredChannel,
}: {
  uri?: string | null
  mimeType?: string
  title?: string
  preferredChannel?: string
}): Promise<ShareResult> {
  if (!uri) throw new ToldError('没有可分享的图片或视频')
  if (preferredChannel && socialShare?.capabilities?.[preferredChannel] === true) {
    await socialShare.share({ channel: preferredChannel, uri, mimeType, title })
    return { method: 'official_sdk', channel: preferredChannel }
  }
  if (!(await sharing.canShareFile())) throw new ToldError('这台手机不支持系统分享')
  await sharing.shareFile(uri, { mimeType, title })
  return { method: 'system_share_fallback', channel: null }
}

export async function shareText({ text, title = TITLE }: { text: string; title?: string }): Promise<ShareResult> {
  if (!text.trim()) throw new ToldError('没有可分享的文字')
  return { method: 'system_share_fallback', action: await sharing.shareText(text, { subject: title, title }) }
}

/** A text goes as it is; the link stands in only when there is none. */
export async function shareInvite({
  title,
  text = '',
  url = '',
}: {
  title?: string
  text?: string
  url?: string
  /** For callers that copy the text themselves and say so; nothing is done with it here. */
  pasteHint?: string
}): Promise<ShareResult> {
  const action = await sharing.shareText(text.trim() || url.trim(), {
    subject: title || '岚禾',
    title: title || '转发给朋友',
  })
  return { method: 'text', action }
}

/** Base64 characters turned at a time; a multiple of four, whose bytes are a multiple of three. */
const PIECE = 4 * 48 * 1024

// A poster has megabytes: turned in one go, they would hold up every touch and animation. Hence the pauses.

async function bytesOf(base64: string): Promise<Uint8Array> {
  const parts: Uint8Array[] = []
  for (let at = 0; at === 0 || at < base64.length; at += PIECE) {
    parts.push(base64ToBytes(base64.slice(at, at + PIECE)))
    await pause(0)
  }
  return joinBytes(parts)
}

async function base64Of(bytes: Uint8Array): Promise<string> {
  const parts: string[] = []
  const size = (PIECE / 4) * 3
  for (let at = 0; at < bytes.length; at += size) {
    parts.push(bytesToBase64(bytes.subarray(at, at + size)))
    await pause(0)
  }
  return parts.join('')
}

/** Writes a copy of a PNG file that carries the label for AI-made pictures. */
export async function injectPngAigcMetadata(
  uri: string,
  ids?: AigcIds,
): Promise<{ uri: string; metadata: AigcMetadata }> {
  if (!uri.startsWith('file://')) throw new ToldError('只能给本机PNG文件写入AI标识')
  const base64 = (await files.readBase64(uri)).replace(/\s+/g, '')
  const { bytes, metadata } = injectPngAigcMetadataBytes(await bytesOf(base64), ids)
  const labelled = `${files.cacheDir}lanhe_aigc_${Date.now()}_${randomPart(6)}.png`
  await files.writeBase64(labelled, await base64Of(bytes))
  return { uri: labelled, metadata }
}
