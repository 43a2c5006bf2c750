import type { Permissions } from './contract'

export const permissions: Permissions = { request: async () => 'denied' }
