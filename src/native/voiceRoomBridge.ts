/*
 * Asks Expo for the voice room component, which is null when not built in.
 */
import { requireOptionalNativeModule } from 'expo'
import type { VoiceRoomBridge } from './contract'

export const voiceRoomBridge: VoiceRoomBridge | null = requireOptionalNativeModule<VoiceRoomBridge>('LanheVolcRtc')
