import { element } from './browser/dom.web'

// The bundler puts all code that two later screens share into one script, and would have the page load it
// before the first screen. `scripts/build.ts` marks that script as late; here it is fetched at the first `import()`.
// A phone has all its code on board, so this file has no twin.

declare const require: (name: string) => (...where: unknown[]) => Promise<unknown>
declare const module: { exports: unknown }

let shared: Promise<unknown> | undefined

function loadShared(): Promise<unknown> {
  const address = document.querySelector('script[type="text/late"]')?.getAttribute('src')
  if (!address) return Promise.resolve()
  return new Promise((resolve, reject) => {
    const script = element('script', '')
    script.onload = resolve
    script.onerror = () => {
      shared = undefined
      script.remove()
      reject(new Error(`could not load ${address}`))
    }
    script.src = address
    document.head.append(script)
  })
}

module.exports = (...where: unknown[]) => {
  shared ??= loadShared()
  return shared.then(() => require('expo/src/async-require/asyncRequireModule')(...where))
}
