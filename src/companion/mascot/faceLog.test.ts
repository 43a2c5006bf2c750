/*
 * Checks the log of each user through its exported functions: trimming, repeats, both limits, a
 * change of owner and a failed read.
 */
import { expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { addFaceLog, getFaceLog, setFaceLogOwner } from './faceLog'

const texts = async () => (await getFaceLog()).map(({ who, text }) => `${who} ${text}`)

test('keeps the last 60 lines of each user, without repeats and blanks', async () => {
  setFaceLogOwner('1')
  await Promise.all([
    addFaceLog('me', ' 你好 '),
    addFaceLog('me', '你好'),
    addFaceLog('dj', '你好'),
    addFaceLog('me', ' '),
  ])
  expect(await texts()).toEqual(['me 你好', 'dj 你好'])

  const long = '长'.repeat(500)
  await addFaceLog('me', long)
  // The comparison comes after the cut to 400, so this counts as a repeat.
  await addFaceLog('me', long)
  expect((await getFaceLog()).map(({ text }) => text.length)).toEqual([2, 2, 400])

  // Three lines plus 58 make 61, so the oldest one drops out.
  for (let count = 0; count < 58; count++) await addFaceLog('dj', `第 ${count} 句`)
  expect((await texts()).slice(0, 2)).toEqual(['dj 你好', `me ${long.slice(0, 400)}`])

  const leaving = addFaceLog('me', '走之前')
  // The owner changes while the add still waits for the log, so its line is dropped.
  setFaceLogOwner(null)
  await leaving
  expect(await texts()).toEqual([])
  setFaceLogOwner('1')
  expect(await texts()).toHaveLength(60)
  expect(await texts()).not.toContain('me 走之前')
})

test('a log that can not be read is not written over', async () => {
  setFaceLogOwner('2')
  await addFaceLog('me', '留着')
  // Going to another owner and back drops the lines in memory, so the next add has to read
  // storage.
  setFaceLogOwner('3')
  setFaceLogOwner('2')
  vi.spyOn(storage, 'get').mockRejectedValueOnce(new Error('disk'))
  await addFaceLog('me', '没记上')
  expect(await texts()).toEqual(['me 留着'])
})
