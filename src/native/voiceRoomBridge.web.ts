/*
 * The browser's counterpart has no voice room component: null.
 */
import type { VoiceRoomBridge } from './contract'

export const voiceRoomBridge: VoiceRoomBridge | null = null
