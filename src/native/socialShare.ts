/*
 * Finds the sharing component among `NativeModules`, or gives null.
 */
import { NativeModules } from 'react-native'
import type { SocialShareBridge } from './contract'

export const socialShare: SocialShareBridge | null = NativeModules.LanheSocialShare ?? null
