import { fieldsOf, listOf, textOf } from '@/lib/shape'
import { getJson } from './plain'

export interface GalleryItem {
  /** The file's name. */
  file: string
  title: string
  /** "image" or "video". */
  type: string
  /** A path on the server. */
  url: string
  /** The id of the dish that it shows, or "". */
  sku: string
}

export async function fetchGallery(): Promise<GalleryItem[]> {
  return listOf((await getJson('/api/gallery')).items)
    .map(fieldsOf)
    .map(({ file, title, type, url, sku }) => ({
      file: textOf(file),
      title: textOf(title),
      type: textOf(type),
      url: textOf(url),
      sku: textOf(sku),
    }))
    .filter(({ url }) => url !== '')
}
