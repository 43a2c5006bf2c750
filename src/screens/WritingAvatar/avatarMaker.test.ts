import { standIn } from '@testing/standIn'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setAiConsent } from '@/api/consent'
import { setToken } from '@/api/server'
import { DEFAULT_AVATAR_TAGS } from '@/constants/avatarTags'
import { createAvatarMaker, MAX_PHOTO_BASE64_CHARS } from './avatarMaker'
import { tagsOf } from './replies'

let server: Awaited<ReturnType<typeof standIn>>

beforeEach(async () => {
  server = await standIn()
  server.world.members.set('1', { id: '1', name: '牧民', phone: '13800138000', points: 0, extra: {} })
  server.world.sessions.set('token', '1')
  await setToken('token')
  await setAiConsent(true)
})
afterEach(() => server.stop())

const offline = () => server.meddle(() => Promise.reject(new Error('offline')))

function openMaker(photoLength = 8, nickname = '') {
  const told: string[] = []
  const files = new Set<string>()
  const onMade = vi.fn()
  const effects: Parameters<typeof createAvatarMaker>[0] = {
    ask: async ({ title, buttons }) => {
      if (!buttons) told.push(title)
      return 1
    },
    choosePicture: async () => {
      files.add('cut.jpg')
      return [{ uri: 'cut.jpg', base64: 'A'.repeat(photoLength), width: 1, height: 1, mimeType: 'image/jpeg' }]
    },
    removeFile: async (uri) => void files.delete(uri),
    onMade,
  }
  const maker = createAvatarMaker(effects, nickname)
  const close = maker.open()
  maker.tapTag('gender', '男')
  maker.tapTag('era', '70后')
  return { maker, close, told, files, onMade }
}

test('a sixth hobby needs the place of another', () => {
  const { maker } = openMaker()
  for (const hobby of ['猫', '狗', '茶', '草原', '电影', '读书', '狗', '跑步']) maker.tapTag('hobbies', hobby)
  expect(maker.getSnapshot().hobbies).toEqual(['猫', '茶', '草原', '电影', '跑步'])
})

test('ready-made pictures that do not come leave no room for them', async () => {
  offline()
  const { maker } = openMaker()
  expect(maker.getSnapshot().presets).toBeNull()
  await vi.waitFor(() => expect(maker.getSnapshot().presets).toEqual([]))
})

test('a list that the reply lacks stays the built-in one', () => {
  expect(tagsOf({ style: ['油画'], era: '90后' })).toEqual({ ...DEFAULT_AVATAR_TAGS, style: ['油画'] })
})

test('the cut photo is deleted when it is too large, when the screen closes, and when it comes after that', async () => {
  const large = openMaker(MAX_PHOTO_BASE64_CHARS + 1)
  await large.maker.pickPhoto()
  expect([large.told, large.maker.getSnapshot().photo, large.files.size]).toEqual([['照片太大'], null, 0])

  const { maker, close, files } = openMaker(MAX_PHOTO_BASE64_CHARS)
  await maker.pickPhoto()
  expect(files.size).toBe(1)
  close()
  expect(files.size).toBe(0)
  await maker.pickPhoto()
  expect(files.size).toBe(0)
})

test('a failed drawing keeps the photo and the earlier pictures; a photo is used once', async () => {
  const { maker, told, files } = openMaker()
  await maker.pickPhoto()
  offline()
  await maker.draw()
  expect([maker.getSnapshot().step, files.size]).toEqual(['tags', 1])

  server.meddle(() => {})
  await maker.draw()
  await maker.draw()
  const drawings = server.sent.filter(({ path }) => path.endsWith('/generate'))
  expect([drawings.map(({ body }) => 'photo' in body), files.size]).toEqual([[true, false], 0])

  const { candidates } = maker.getSnapshot()
  maker.chooseCandidate(candidates[0]!)
  offline()
  await maker.draw()
  expect(maker.getSnapshot()).toMatchObject({ step: 'pick', candidates, chosen: null, leftToday: 3, busy: false })
  expect(told).toEqual(['没画成', '没画成'])
})

test("one letter is no name, and one member's profile never becomes the next one's", async () => {
  const { maker, told, onMade } = openMaker()
  maker.choosePreset({ id: 'preset-1', url: '' })
  maker.type(' 禾 ')
  await maker.finish()
  maker.type('小禾')
  server.meddle(({ path }) => (path.endsWith('/choose') ? setToken('another') : undefined))
  await maker.finish()
  expect(told).toEqual(['起个网名'])
  expect(onMade).not.toHaveBeenCalled()
})

test.each([
  ['whole', 18],
  ['without the letter that was deleted', 17],
])('a long name that the page came with is sent %s', async (_how, letters) => {
  const { maker, onMade } = openMaker(8, '井'.repeat(18))
  maker.choosePreset({ id: 'preset-1', url: '' })
  maker.type('井'.repeat(letters))
  await maker.finish()
  expect(onMade).toHaveBeenCalledWith(expect.objectContaining({ nickname: '井'.repeat(letters) }))
})
