/**
 * Whether a path from outside names a page of the restaurant's own server. It is put behind that server's
 * address, where one like ".example.com" would lead to another host.
 */
export const isOwnPath = (path: string): boolean => /^\/[\w\-./?=&%#]*$/.test(path)
