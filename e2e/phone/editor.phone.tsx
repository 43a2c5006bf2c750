import { expect, test } from '@jest/globals'
import { fireEvent, screen } from '@testing-library/react-native/pure'
import { files } from '@/platform/files'
import { navigator } from '@/services/navigation'
import { rememberWriterProfile } from '@/services/writing/writerProfile'
import { pngOf } from '../../server/media/picture'
import { documentsToPick } from './native/documents'
import { GRANTED, REFUSED } from './native/modules'
import { camera } from './native/pictures'
import { moveApp } from './native/system'
import { holdKeys } from './native/textFields'
import { answer, control, holdBack, press, see, shownRoute, start, type, until } from './phone'

const routeNames = () => navigator.getRootState()?.routes.map(({ name }) => name)
const bodyIs = (text: string) => until(() => expect(screen.getByLabelText('正文').props.value).toBe(text))

test('a letter is typed, dictated until the phone is locked, and given a file; no file stays behind', async () => {
  await Promise.all([control('hear', { text: '说的' }), control('writing', { polishMs: 0 })])
  await start({ member: true })
  rememberWriterProfile({ has_profile: true })
  navigator.navigate('WritingEditor')
  await type('正文', '打的')

  const talk = await see('按住说 · 轻点连着说')
  fireEvent(talk, 'responderGrant')
  fireEvent(talk, 'responderRelease')
  await see(/再点一下 · 说完了$/)
  moveApp('background')
  await bodyIs('打的\n\n说的')
  moveApp('active')

  documentsToPick.push({ name: '旧稿.txt', text: '读的' })
  await press('上传文件')
  await see(/^已导入 2 字，来自 旧稿.txt/)
  await bodyIs('打的\n\n说的\n\n读的')
  await until(async () => {
    const left = await Promise.all([files.list(files.cacheDir), files.list(`${files.documentDir}writing-outbox/`)])
    expect(left.flat()).toEqual([])
  })
})

test('what was written in a second editor above is there when the first one returns', async () => {
  navigator.navigate('About')
  await until(() => expect(screen.queryByLabelText('正文')).toBeNull())
  navigator.navigate('WritingEditor')
  await until(async () => expect((await see('正文')).props.value).toBe('打的\n\n说的\n\n读的'))
  await type('正文', '上面写的')
  navigator.goBack()
  navigator.goBack()
  await until(() => expect(routeNames()).toEqual(['Home', 'WritingEditor']))
  await bodyIs('上面写的')
})

test('a passage that arrives while its writer types on loses none of both', async () => {
  await press('说给豆卷听')
  const letAnswer = holdBack('/append-audio')
  const talk = await see('按住说 · 轻点连着说')
  fireEvent(talk, 'responderGrant')
  fireEvent(talk, 'responderRelease')
  await see(/再点一下 · 说完了$/)
  const body = await see('正文')
  fireEvent(body, 'focus')
  await see(/正在转文字/)
  const letHear = holdKeys()
  await type('正文', '上面写的字')
  letAnswer()
  await until(() => expect(screen.queryByText(/正在转文字/)).toBeNull())
  letHear()
  await bodyIs('上面写的字\n\n说的')
  expect(screen.getByLabelText('正文').props.caret).toBe('上面写的字'.length)
  const { writingDrafts } = await import('@/api/drafts')
  await until(async () => expect((await writingDrafts()).drafts).toMatchObject([{ body: '上面写的字\n\n说的' }]))
})

test('the caret stays where the phone has it, though no key has told of that', async () => {
  await press('说给豆卷听')
  const talk = await see('按住说 · 轻点连着说')
  const tap = () => {
    fireEvent(talk, 'responderGrant')
    fireEvent(talk, 'responderRelease')
  }
  const dictate = async () => {
    tap()
    await see(/再点一下 · 说完了$/)
    tap()
  }
  await dictate()
  await bodyIs('上面写的字\n\n说的\n\n说的')
  const { caret } = screen.getByLabelText('正文').props
  const letAnswer = holdBack('/append-audio')
  await dictate()
  fireEvent(await see('正文'), 'focus')
  letAnswer()
  await bodyIs('上面写的字\n\n说的\n\n说的\n\n说的')
  expect(screen.getByLabelText('正文').props.caret).toBe(caret)
})

test('a refused camera is told; an allowed one clips its photo and keeps no copy', async () => {
  const takePhoto = async () => {
    await press('夹一张照片（不夹也行）')
    await answer('夹一张照片', '拍一张')
  }
  Object.assign(camera, { permission: REFUSED, sees: pngOf(4, 3, () => [1, 2, 3]).toString('base64') })
  await takePhoto()
  await see('相机没授权，那就从相册选吧。')
  camera.permission = GRANTED
  await takePhoto()
  await see('拿掉这张')
  await until(async () => expect(await files.list(files.cacheDir)).toEqual([]))
})

test('it becomes a book, whose second chapter is published', async () => {
  await press('这篇想写成一本书？分章接着写 ›')
  await answer('写成一本书？', '写成书')
  await press('共 1 章')
  await press('改名：第 1 章')
  await type('这一章的名字', '头一天')
  await press('收起')
  await see('第 1 章 · 头一天')
  await press('另起一章')
  await see('共 2 章')
  await type('正文', '第二天')
  await press('整理并发布')
  await answer('这本书怎么发？', '连载这一章（第 2 章）')
  await see('《无题》· 连载第 2 章')
  await press('连载这一章')
  await until(() => expect(shownRoute()).toBe('WritingMe'))
  expect(routeNames()).toEqual(['Home', 'WritingMe'])
})

test('the rest of the book goes out whole, as its preview shows it', async () => {
  navigator.goBack()
  navigator.navigate('WritingEditor')
  await see('共 2 章')
  await press('整理并发布')
  await answer('这本书怎么发？', '整本发（1 章）')
  await see('整本发 · 1 章 · 经 AI 整理 · 发布后会标注')
  await press('整本发')
  await until(() => expect(routeNames()).toEqual(['Home', 'WritingMe']))
})

test('the avatar maker takes the place of the editor, not of a screen that was opened meanwhile', async () => {
  rememberWriterProfile({ has_profile: false })
  await control('reply', { path: '/api/writing/me/profile', body: { has_profile: false } })
  const letAnswer = holdBack('/api/writing/me/profile')
  navigator.navigate('WritingEditor')
  await see('正文')
  navigator.navigate('About')
  await until(() => expect(shownRoute()).toBe('About'))
  letAnswer()
  await until(() => expect(routeNames()).toEqual(['Home', 'WritingMe', 'WritingAvatar', 'About']))
})
