import { expect, jest, test } from '@jest/globals'
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { LetterPhoto } from '@/components/writing/TapedPhoto'

test("the server's caption never replaces one that has the focus or was not sent", async () => {
  const send = jest.fn(async (_caption: string) => false)
  const photo = (caption: string) => (
    <LetterPhoto editable width={220} photo={{ id: '1', url: '/p.jpg', caption }} onCaption={send} />
  )
  const field = () => screen.getByPlaceholderText('豆卷帮你起一句')
  const leave = () => act(async () => fireEvent(field(), 'blur'))

  render(photo(''))
  fireEvent(field(), 'focus')
  screen.rerender(photo('草原的傍晚'))
  expect(field().props.value).toBe('')
  await leave()
  expect(field().props.value).toBe('草原的傍晚')
  expect(send).not.toHaveBeenCalled()

  fireEvent(field(), 'focus')
  fireEvent.changeText(field(), '姥姥家  门口')
  await leave()
  screen.rerender(photo('一片草地'))
  expect(field().props.value).toBe('姥姥家  门口')

  send.mockResolvedValue(true)
  fireEvent(field(), 'focus')
  await leave()
  screen.rerender(photo('姥姥家 门口'))
  expect(field().props.value).toBe('姥姥家 门口')
  expect(send.mock.calls).toEqual([['姥姥家  门口'], ['姥姥家  门口']])
})
