import { randomBytes } from 'node:crypto'
import { expect, test, vi } from 'vitest'
import { readPngTextChunks } from '@/lib/png'
import { files } from '@/platform/files'
import { sharing } from '@/platform/sharing'
import { injectPngAigcMetadata, shareInvite, shareLocalMedia } from './share'

test('a large picture keeps every byte and gets its label', async () => {
  const pixels = randomBytes(700_001)
  const length = Buffer.alloc(4)
  length.writeUInt32BE(pixels.length)
  const body = Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    length,
    Buffer.from('IDAT'),
    pixels,
    Buffer.alloc(4),
  ])
  const png = Buffer.concat([body, Buffer.from('\0\0\0\0IEND\xae\x42\x60\x82', 'latin1')])
  vi.spyOn(files, 'readBase64').mockResolvedValue(png.toString('base64').replace(/.{76}/g, '$&\n'))
  const write = vi.spyOn(files, 'writeBase64').mockResolvedValue()

  const { uri, metadata } = await injectPngAigcMetadata('file://cache/poster.png', { produceId: 'o1' })
  const [target, base64] = write.mock.lastCall ?? []
  const written = Buffer.from(base64 ?? '', 'base64')
  expect(target).toBe(uri)
  expect(written.subarray(0, body.length).equals(body)).toBe(true)
  expect(readPngTextChunks(written)).toEqual([{ keyword: 'AIGC', value: JSON.stringify(metadata) }])
})

test('an invitation goes out as its text, or as its link when there is none', async () => {
  const shared = vi.spyOn(sharing, 'shareText').mockResolvedValue(null)
  await shareInvite({ text: ' 来吃羊 ', url: 'https://x.example' })
  await shareInvite({ text: '  ', url: 'https://x.example' })
  expect(shared.mock.calls.map(([text]) => text)).toEqual(['来吃羊', 'https://x.example'])
})

test('without a share sheet the user is told', async () => {
  vi.spyOn(sharing, 'canShareFile').mockResolvedValue(false)
  await expect(shareLocalMedia({ uri: 'file://a.png' })).rejects.toThrow('这台手机不支持系统分享')
})
