const { require: requireTs } = require('tsx/cjs/api')
const PhoneEnvironment = require('@react-native/jest-preset/jest/react-native-env')
const WebSocket = require('ws')

/** What Node has and the phone's JavaScript engine lacks. Code that leans on one of them must fail here too. */
const MISSING = `
  for (const name of ['toSorted', 'toReversed', 'toSpliced']) delete Array.prototype[name]
  for (const name of ['crypto', 'localStorage', 'location']) delete globalThis[name]
  delete Intl.Segmenter
`

/** Notes the sandbox's timers. Gives the function that ends them, as the end of the app's process does on a phone. */
function mortalTimers(sandbox) {
  const timers = new Set()
  for (const name of ['setTimeout', 'setInterval']) {
    const start = sandbox[name]
    sandbox[name] = (...given) => {
      const timer = start(...given)
      timers.add(timer)
      return timer
    }
  }
  return () => timers.forEach(clearTimeout)
}

/** Each test file is one run of the app, with a stand-in server of its own outside the sandbox. */
module.exports = class extends PhoneEnvironment {
  async setup() {
    await super.setup()
    const { createApp, ordersOf, companionOf } = requireTs('./server.ts', __filename)
    const { app, world } = await createApp()
    this.server = app
    const url = await app.listen({ port: 0, host: '127.0.0.1' })
    ordersOf(world).delayFactor = 0.1
    companionOf(world).pace = 0
    this.global.process.env.EXPO_PUBLIC_API_HOST = new URL(url).host
    this.global.outside = { url, world, fetch, WebSocket }
    this.endTimers = mortalTimers(this.global)
    require('node:vm').runInContext(MISSING, this.getVmContext())
  }

  async teardown() {
    await this.server?.close()
    this.endTimers?.()
    await super.teardown()
  }
}
