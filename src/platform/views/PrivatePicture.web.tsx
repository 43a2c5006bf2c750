import { useEffect, useState } from 'react'
import { Image } from 'react-native'
import type { PrivatePictureProps } from './contract'

/** A browser's picture sends no headers, so the page fetches it first. */
export function PrivatePicture({ source, ...rest }: PrivatePictureProps) {
  const [uri, setUri] = useState<string | null>(null)
  const headers = JSON.stringify(source.headers ?? {})
  useEffect(() => {
    const abort = new AbortController()
    let address = ''
    const load = async () => {
      const reply = await fetch(source.uri, { headers: JSON.parse(headers), signal: abort.signal })
      const picture = await reply.blob()
      if (!reply.ok || abort.signal.aborted) return
      address = URL.createObjectURL(picture)
      setUri(address)
    }
    load().catch(() => {})
    return () => {
      abort.abort()
      URL.revokeObjectURL(address)
    }
  }, [source.uri, headers])
  return uri ? <Image {...rest} source={{ uri }} /> : null
}
