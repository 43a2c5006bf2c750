// Settings of a build. The names under "example" are reserved: a real build sets its own through
// the variables named here. `app.config.ts` reads this file too.

export const settings = {
  /** Host of the restaurant's server, without scheme or path. In a browser: the page's own host when not set. */
  apiHost: process.env.EXPO_PUBLIC_API_HOST || null,
  /** Address used until the host above has answered once. */
  fallbackHost: process.env.EXPO_PUBLIC_FALLBACK_HOST || null,
  /** Host of the maker's web site: privacy policy and download page. */
  siteHost: process.env.EXPO_PUBLIC_SITE_HOST || 'www.lanhe.example',
  /** Package name on Android, bundle identifier on Apple devices. */
  appId: process.env.EXPO_PUBLIC_APP_ID || 'example.lanhe.app',
}

export const DEFAULT_API_HOST = 'api.lanhe.example'
export const DEFAULT_FALLBACK_HOST = '192.0.2.10'
