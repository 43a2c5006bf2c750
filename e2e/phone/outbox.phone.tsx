import { expect, test } from '@jest/globals'
import { files } from '@/platform/files'
import { storage } from '@/platform/storage'
import { start, until } from './phone'

const QUEUE_KEY = 'lanhe_writing_outbox_v1'

test('a queue left from the last run is sent after the start, and its file deleted', async () => {
  const uri = `${files.documentDir}writing-outbox/op_2.bin`
  await files.writeBase64(uri, btoa('snow'))
  const queued = { draftKey: 'local_1', owner: '1' }
  const ops = [
    { ...queued, type: 'create', op_id: 'op_1', body: '妈妈' },
    { ...queued, type: 'import', op_id: 'op_2', uri, name: 'a.txt' },
  ]
  await storage.set(QUEUE_KEY, JSON.stringify({ ops }))
  await start({ member: true })
  await until(async () => expect(await files.exists(uri)).toBe(false))
  const { writingDrafts } = await import('@/api/drafts')
  expect((await writingDrafts()).drafts).toMatchObject([{ body: '妈妈\n\nsnow' }])
})
