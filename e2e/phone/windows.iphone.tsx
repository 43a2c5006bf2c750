import { expect, test } from '@jest/globals'
import { fireEvent, render, screen } from '@testing-library/react-native/pure'
import { useState } from 'react'
import { Text, TextInput } from 'react-native'
import { pause } from '@/lib/pause'
import { pictures } from '@/platform/pictures'
import { sharing } from '@/platform/sharing'
import { ModalWindow } from '@/platform/views/ModalWindow'
import { shareSheet } from './native/share'
import { user } from './native/windows'
import { see, type } from './phone'

/** Longer than a window that is not shown waits before it tries again. */
const NEXT_TRY_MS = 2500
const FADED_IN_MS = 400

function Note() {
  const [text, setText] = useState('')
  return <TextInput accessibilityLabel="便条" value={text} onChangeText={setText} />
}

const windows = (open: string) => (
  <>
    {['甲', '乙'].map((name) => (
      <ModalWindow key={name} visible={open === name}>
        <Text>{name}</Text>
        <Note />
      </ModalWindow>
    ))}
  </>
)

const { rerender } = render(windows(''))
const show = (name: string) => rerender(windows(name))

user.staysMs = 800
const share = () => sharing.shareFile('file:///a.png', { mimeType: 'image/png', title: '' })

test('a window that comes while the share sheet is open shows after it, and then keeps what it holds', async () => {
  void share()
  await pause(0)
  show('甲')
  await see('甲')
  await type('便条', '两份手把肉')
  await pause(NEXT_TRY_MS)
  expect(screen.getByLabelText('便条').props.value).toBe('两份手把肉')
})

test('the share sheet waits until the windows before it are gone, also one that closes meanwhile', async () => {
  show('乙')
  const shared = share()
  await pause(400)
  show('')
  await shared
})

test('a window that is closed while it waits never shows, and bars the way of none', async () => {
  void share()
  await pause(0)
  show('甲')
  await pause(user.staysMs / 2)
  show('')
  await pause(NEXT_TRY_MS)
  expect(screen.queryByText('甲')).toBeNull()
  show('乙')
  await see('乙')
  show('')
})

test('a picker answers once it is gone: what its answer opens is not lost', async () => {
  await pictures.choose()
  await pictures.choose()
})

test('a window that is closed under the share sheet leaves no empty one behind', async () => {
  show('甲')
  await see('甲')
  const shared = share()
  await pause(user.staysMs / 2)
  show('')
  await shared
  show('乙')
  await see('乙')
  show('')
})

/** The share sheet is gone, and never tells so. */
async function backOutOfApp() {
  shareSheet.backedOutOfApp = true
  void sharing.shareText('来吃手把肉', { subject: '', title: '' })
  await pause(2 * user.staysMs)
}

test('the same where the share sheet never tells of its end: whoever touches the window has left it', async () => {
  show('甲')
  await see('甲')
  await backOutOfApp()
  fireEvent(screen.getByText('甲'), 'touchStart')
  show('')
  show('乙')
  await see('乙')
  show('')
})

test('a window that opens after such a share sheet also closes without a touch', async () => {
  await backOutOfApp()
  show('甲')
  await see('甲')
  await pause(FADED_IN_MS)
  show('')
  show('乙')
  await see('乙')
})
