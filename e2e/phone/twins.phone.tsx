import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test } from '@jest/globals'
import { pause } from '@/lib/pause'
import { dialogs } from '@/platform/dialogs'
import { http } from '@/platform/http'
import { dialog, moveApp } from './native/system'

test('a reply whose connection breaks after the head is a failure, not a shorter text', async () => {
  const server = createServer((_request, reply) => {
    reply.write('{"items":[')
    setTimeout(() => reply.destroy(), 50)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  try {
    const reply = await http.fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}`)
    await expect(reply.text()).rejects.toThrow()
  } finally {
    server.close()
  }
})

test('dialogs wait until the app is in front, and for each other', async () => {
  const buttons = [{ text: '不' }, { text: '好' }]
  moveApp('background')
  const answers = Promise.all([dialogs.show({ title: '一', buttons }), dialogs.show({ title: '二', buttons })])
  await pause(0)
  moveApp('active')
  await pause(0)
  expect(dialog?.title).toBe('一')
  dialog?.press('好')
  await pause(0)
  expect(dialog?.title).toBe('二')
  dialog?.press('不')
  expect(await answers).toEqual([1, 0])
})
