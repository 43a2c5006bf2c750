import type { Device } from './contract'

export const device: Device = { os: 'web', osVersion: '0', pageHost: globalThis.location?.host ?? null }
