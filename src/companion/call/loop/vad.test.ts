import { expect, test } from 'vitest'
import { createVad } from './vad'

type Stretch = [level: number | null, ms: number]

/** What is found in these stretches of sound, read every 100 ms. */
function listenTo(...stretches: Stretch[]): string {
  const vadTick = createVad(0)
  const found: string[] = []
  let now = 0
  for (const [level, ms] of stretches) {
    for (const end = now + ms; now < end; now += 100) {
      const event = vadTick(level, now)
      if (event) found.push(`${event}@${now}`)
    }
  }
  return found.join(' ')
}

// biome-ignore format: one case a line
test.each<[string, Stretch[], string]>([
  ['a sentence', [[-60, 1000], [-35, 500], [-60, 1500]], 'began@1000 ended@2400'],
  ['a cough', [[-60, 1000], [-20, 300], [-60, 1500]], 'began@1000 dropped@2200'],
  ['a short word', [[-60, 1000], [-20, 400], [-60, 1500]], 'began@1000 ended@2300'],
  ['a pause for breath', [[-60, 1000], [-20, 300], [-60, 900], [-20, 300], [-60, 1500]], 'began@1000 ended@3400'],
  ['a murmur is neither speech nor silence', [[-60, 1000], [-20, 500], [-42, 2000], [-60, 100]], 'began@1000 ended@3500'],
  ['a noisy room', [[-40, 1000], [-33, 1000], [-25, 500], [-37, 1500]], 'began@2000 ended@3400'],
  ['the same, with a meter that starts at nothing', [[-160, 200], [-40, 800], [-25, 500], [-37, 1500]], 'began@1000 ended@2400'],
  ['the same on an iPhone, whose nothing may be more', [[-120, 200], [-40, 800], [-25, 500], [-37, 1500]], 'began@1000 ended@2400'],
  ['speech before the room was measured', [[-40, 200], [-35, 500], [-50, 1500]], 'began@200 ended@1600'],
  ['talk without end', [[-20, 20_200]], 'began@0 ended@20100'],
  ['no meter', [[null, 3200]], 'no-meter@3100'],
  ['a meter that skips', [[-60, 100], [null, 5000]], ''],
])('%s', (_name, stretches, found) => {
  expect(listenTo(...stretches)).toBe(found)
})
