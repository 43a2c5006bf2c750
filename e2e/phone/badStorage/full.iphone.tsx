import { expect, test } from '@jest/globals'
import { screen } from '@testing-library/react-native/pure'
import { storage } from '@/platform/storage'
import { disk } from '../native/disk'
import { press, see, start, type } from '../phone'

async function ask(text: string, answer: RegExp) {
  await type('发消息', text)
  await press('发送')
  await see(answer)
}

test('a full iPhone tells nothing as kept that a restart would not find', async () => {
  await start({ member: true })
  await press('切到打字')
  await ask('我吃了一碗米饭', /记上了/)
  const before = new Map(disk.holds)
  disk.full = true
  await ask('我今天65公斤', /没记/)
  await ask('每天七点叫我', /没办成/)
  // As two keystrokes are: the second may not take the first for what was kept.
  await Promise.allSettled(['花', '花生'].map((note) => storage.set('note', note)))
  expect(await storage.get('note')).toBeNull()
  disk.full = false
  expect(screen.queryAllByText(/闹钟定好了/)).toEqual([])
  for (const [key, value] of before) expect([key, await storage.get(key)]).toEqual([key, value])
})
