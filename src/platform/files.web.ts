import { succeeds } from '@/lib/succeeds'
import type { Files } from './contract'

// Files are rows of a stored table, named by made-up "file://" addresses.
// Pickers and the recorder give "blob:" addresses; these can be read and copied from.

let opened: Promise<IDBDatabase> | undefined

function open(): Promise<IDBDatabase> {
  opened ??= new Promise((resolve, reject) => {
    const request = indexedDB.open('lanhe-files', 1)
    request.onupgradeneeded = () => request.result.createObjectStore('files')
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
  return opened
}

async function run<T>(mode: IDBTransactionMode, step: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const db = await open()
  return new Promise((resolve, reject) => {
    const transaction = db.transaction('files', mode)
    const request = step(transaction.objectStore('files'))
    // Not before the end: a full disk shows only then, and a reload would undo the write.
    transaction.oncomplete = () => resolve(request.result)
    transaction.onabort = () => reject(transaction.error)
  })
}

async function readBase64(uri: string): Promise<string> {
  if (uri.startsWith('file://')) {
    const stored = await run<string | undefined>('readonly', (store) => store.get(uri))
    if (stored === undefined) throw new Error(`no file at ${uri}`)
    return stored
  }
  return fetchBase64(uri)
}

async function fetchBase64(url: string): Promise<string> {
  const reply = await fetch(url)
  if (!reply.ok) throw new Error(`status ${reply.status} from ${url}`)
  const blob = await reply.blob()
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result).replace(/^[^,]*,/, ''))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })
}

const writeBase64 = async (uri: string, base64: string) => {
  await run('readwrite', (store) => store.put(base64, uri))
}

export const files: Files = {
  cacheDir: 'file://cache/',
  documentDir: 'file://documents/',
  readBase64,
  writeBase64,
  copy: async (from, to) => writeBase64(to, await readBase64(from)),
  download: async (url, to) => writeBase64(to, await fetchBase64(url)),
  remove: async (uri) => {
    if (uri.startsWith('blob:')) URL.revokeObjectURL(uri)
    else await run('readwrite', (store) => store.delete(uri))
  },
  exists: async (uri) =>
    uri.startsWith('file://') ? (await run('readonly', (store) => store.count(uri))) > 0 : succeeds(fetchBase64(uri)),
  list: async (dir) => {
    const keys = await run('readonly', (store) => store.getAllKeys())
    return keys
      .map(String)
      .filter((key) => key.startsWith(dir))
      .map((key) => key.slice(dir.length))
  },
}
