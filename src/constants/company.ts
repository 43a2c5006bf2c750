import { settings } from './settings'

// Who runs the app and how to reach them: settings of a build, like those in `settings.ts`.
// They stand apart because the first screen needs none of them.

export const CUSTOMER_SERVICE_EMAIL = process.env.EXPO_PUBLIC_SUPPORT_EMAIL || 'support@lanhe.example'

/** The way into the customer-service chat; empty while there is none. */
export const CUSTOMER_SERVICE_WECOM_URL = process.env.EXPO_PUBLIC_WECOM_URL || ''

/** The one outside site that a page of the server may have the app open: that of the customer-service chats. */
export const WECOM_SITE = `https://${process.env.EXPO_PUBLIC_WECOM_HOST || 'wecom.example'}/`

export const MAKER_SITE = `https://${settings.siteHost}`

export const filings = {
  site: process.env.EXPO_PUBLIC_SITE_FILING || '未填写',
  app: process.env.EXPO_PUBLIC_APP_FILING || '未填写',
  lookupHost: process.env.EXPO_PUBLIC_FILING_HOST || 'filings.example',
}
