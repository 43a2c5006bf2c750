import type { Picture, PictureOptions, Pictures } from './contract'
import { element } from './dom.web'

/** Largest side of a picture handed on, about what a phone's picker gives at this quality. */
const LARGEST_SIDE = 2048

async function shape(file: File, { quality = 0.8, base64 }: PictureOptions): Promise<Picture> {
  const bitmap = await createImageBitmap(file)
  const scale = Math.min(1, LARGEST_SIDE / Math.max(bitmap.width, bitmap.height))
  const canvas = element('canvas', '')
  canvas.width = Math.round(bitmap.width * scale)
  canvas.height = Math.round(bitmap.height * scale)
  canvas.getContext('2d')?.drawImage(bitmap, 0, 0, canvas.width, canvas.height)
  const uri = canvas.toDataURL('image/jpeg', quality)
  return {
    uri,
    width: canvas.width,
    height: canvas.height,
    mimeType: 'image/jpeg',
    ...(base64 ? { base64: uri.replace(/^[^,]*,/, '') } : {}),
  }
}

function pick(camera: boolean, options: PictureOptions = {}): Promise<Picture[]> {
  return new Promise((resolve, reject) => {
    const input = element('input', 'display:none')
    input.type = 'file'
    input.accept = 'image/*'
    input.multiple = !camera && (options.limit ?? 1) > 1
    if (camera) input.setAttribute('capture', 'environment')
    input.onchange = () => {
      const chosen = [...(input.files ?? [])].slice(0, options.limit ?? 1)
      input.remove()
      Promise.all(chosen.map((file) => shape(file, options))).then(resolve, reject)
    }
    input.oncancel = () => {
      input.remove()
      resolve([])
    }
    document.body.append(input)
    input.click()
  })
}

const granted = async () => ({ granted: true, canAskAgain: true })

export const pictures: Pictures = {
  cameraPermission: granted,
  requestCameraPermission: granted,
  take: (options) => pick(true, options),
  choose: (options) => pick(false, options),
}
