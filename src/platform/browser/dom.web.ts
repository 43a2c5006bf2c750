/** A page element with its style and text; the browser twins draw their few own views with it. */
export function element<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  style: string,
  text?: string,
): HTMLElementTagNameMap[K] {
  const made = document.createElement(tag)
  made.style.cssText = style
  if (text !== undefined) made.textContent = text
  return made
}
