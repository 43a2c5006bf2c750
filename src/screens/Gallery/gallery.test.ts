import { expect, test, vi } from 'vitest'
import type { GalleryItem } from '@/api/gallery'
import { files } from '@/platform/files'
import { sharing } from '@/platform/sharing'
import { cacheNameOf, createGallery, isTrial } from './gallery'

test.each([
  ['上传测试', 'a.jpg', true],
  ['My TeSt', 'a.jpg', true],
  ['', 'TEST-1.jpg', true],
  ['羊排', 'test.jpg', false],
  ['', 'a.jpg', false],
])('caption "%s" on %s is a trial: %s', (title, file, trial) => {
  expect(isTrial({ title, file })).toBe(trial)
})

test.each([
  ['羊排 (1)-a_b.jpg', '羊排__1_-a_b.jpg'],
  ['../files/%2e.jpg', '.._files__2e.jpg'],
  ['..', '_'],
  ['', '_'],
])('"%s" lies in the cache as %s', (file, name) => {
  expect(cacheNameOf(file)).toBe(name)
})

const PICTURE: GalleryItem = { file: 'a.jpg', title: '', type: 'image', url: '/a.jpg', sku: '' }

test.each([
  ['the picture', true, PICTURE, 1],
  ['another screen', false, PICTURE, 0],
  ['another picture', true, { ...PICTURE, file: 'b.jpg' }, 0],
])('a download that ends over %s', async (_what, inFront, selected, sheets) => {
  vi.spyOn(files, 'download').mockResolvedValue()
  vi.spyOn(sharing, 'canShareFile').mockResolvedValue(true)
  const shareFile = vi.spyOn(sharing, 'shareFile').mockReset().mockResolvedValue()
  const gallery = createGallery(() => inFront)
  gallery.select(PICTURE)
  const shared = gallery.share(PICTURE)
  gallery.select(selected)
  await shared
  expect(shareFile).toHaveBeenCalledTimes(sheets)
})
