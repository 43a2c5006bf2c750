// Dictated and imported texts, which the server adds to a draft by itself.

/** The added text joins the body as a paragraph of its own. */
export const withAddition = (body: string, added: string): string =>
  /\S/.test(body) ? `${body.trimEnd()}\n\n${added}` : added

/** Takes out of `texts` those in `known`, each as often as it is there: the same word may be said twice. */
export function except(texts: string[], known: string[]): string[] {
  const left = [...known]
  return texts.filter((text) => {
    const at = left.indexOf(text)
    if (at >= 0) left.splice(at, 1)
    return at < 0
  })
}
