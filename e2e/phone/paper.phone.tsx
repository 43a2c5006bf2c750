import { expect, jest, test } from '@jest/globals'
import { fireEvent, render, screen } from '@testing-library/react-native'
import { LetterPhoto } from '@/components/writing/TapedPhoto'

test("the server's caption never shows under the writer's fingers", () => {
  const onType = jest.fn()
  const photo = (caption: string) => (
    <LetterPhoto editable width={220} photo={{ id: '1', url: '/p.jpg', caption }} onType={onType} />
  )
  const field = () => screen.getByPlaceholderText('豆卷帮你起一句')

  render(photo(''))
  fireEvent(field(), 'focus')
  screen.rerender(photo('草原的傍晚'))
  expect(field().props.value).toBe('')
  fireEvent(field(), 'blur')
  expect(field().props.value).toBe('草原的傍晚')
  expect(onType).not.toHaveBeenCalled()

  fireEvent(field(), 'focus')
  fireEvent.changeText(field(), '姥姥家 ')
  screen.rerender(photo('姥姥家'))
  expect(field().props.value).toBe('姥姥家 ')
  expect(onType.mock.calls).toEqual([['姥姥家 ']])
})
