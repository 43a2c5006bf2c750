/** All of a stream, as text. Each wait for more of it passes through `awaited`, which may give up on it. */
export async function streamText(
  body: ReadableStream<Uint8Array>,
  awaited: <T>(more: Promise<T>) => Promise<T> = (more) => more,
): Promise<string> {
  const reader = body.getReader()
  const decoder = new TextDecoder()
  let text = ''
  for (;;) {
    const part = await awaited(reader.read())
    if (part.done) return text + decoder.decode()
    text += decoder.decode(part.value, { stream: true })
  }
}
