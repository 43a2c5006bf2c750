/*
 * The browser's counterpart has no sharing component: null.
 */
import type { SocialShareBridge } from './contract'

export const socialShare: SocialShareBridge | null = null
