import { element } from './browser/dom.web'
import type { Picture, PictureOptions, Pictures } from './contract'

/** Largest side of a picture handed on, about what a phone's picker gives at this quality. */
const LARGEST_SIDE = 2048

/** A browser has no step in which the user cuts a picture: it is cut from its middle. */
function cutOf({ width, height }: ImageBitmap, { editing, aspect }: PictureOptions) {
  if (!editing || !aspect) return { width, height }
  const ratio = aspect[0] / aspect[1]
  return { width: Math.min(width, height * ratio), height: Math.min(height, width / ratio) }
}

async function shape(file: File, options: PictureOptions): Promise<Picture> {
  const { quality = 0.8, base64 } = options
  const bitmap = await createImageBitmap(file)
  const { width, height } = cutOf(bitmap, options)
  const [left, top] = [(bitmap.width - width) / 2, (bitmap.height - height) / 2]
  const scale = Math.min(1, LARGEST_SIDE / Math.max(width, height))
  const canvas = element('canvas', '')
  canvas.width = Math.round(width * scale)
  canvas.height = Math.round(height * scale)
  const context = canvas.getContext('2d')
  if (context) {
    // What is transparent would turn black in a JPEG.
    context.fillStyle = '#fff'
    context.fillRect(0, 0, canvas.width, canvas.height)
    context.drawImage(bitmap, left, top, width, height, 0, 0, canvas.width, canvas.height)
  }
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
