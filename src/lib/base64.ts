/** Standard base64. Blanks and line breaks inside the text are skipped; anything else foreign is refused. */
export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  const clean = text.replace(/\s+/g, '')
  if (!clean || clean.length % 4 || !/^[A-Za-z0-9+/]*={0,2}$/.test(clean)) throw new Error('PNG Base64格式无效')
  const binary = atob(clean)
  const bytes = new Uint8Array(binary.length)
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index)
  return bytes
}

export function bytesToBase64(bytes: Uint8Array): string {
  let binary = ''
  // In pieces: a call can't take as many arguments as a picture has bytes.
  for (let at = 0; at < bytes.length; at += 8192) binary += String.fromCharCode(...bytes.subarray(at, at + 8192))
  return btoa(binary)
}
