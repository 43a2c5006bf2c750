import { succeeds } from '@/lib/succeeds'
import { files } from '@/platform/files'
import type { AudioOp, ImportOp } from './ops'

// Recordings and picked files wait among the documents, where the system does not clear them away.

const FOLDER = 'writing-outbox/'

const folder = () => files.documentDir + FOLDER
const copyNameOf = (op: AudioOp | ImportOp) => `${op.op_id}.${op.type === 'audio' ? 'm4a' : 'bin'}`

export const nameOf = (uri: string) => uri.slice(uri.lastIndexOf('/') + 1)

/** Where an op's file is today: an update of the app may have moved the documents folder. */
export const placeOf = (op: AudioOp | ImportOp): string =>
  op.uri.includes(`/${FOLDER}`) ? folder() + nameOf(op.uri) : op.uri

/** Gives the address of the copy, or the file's own when it can't be copied. */
export async function keepFile(op: AudioOp | ImportOp): Promise<string> {
  const copy = folder() + copyNameOf(op)
  return (await succeeds(files.copy(op.uri, copy))) ? copy : op.uri
}

/** Never rejects: what stays in the folder is swept at the next start. */
export const removeFile = (uri: string): Promise<void> => files.remove(uri).catch(() => {})

export const listFiles = (): Promise<string[]> => files.list(folder())
export const removeKept = (name: string): Promise<void> => removeFile(folder() + name)
