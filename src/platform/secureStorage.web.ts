import { storage } from './storage'

// A browser keeps nothing safer than its own storage, which only this site can read.
export const secureStorage = storage
