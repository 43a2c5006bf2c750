import {
  AudioModule,
  getRecordingPermissionsAsync,
  RecordingPresets,
  requestRecordingPermissionsAsync,
} from 'expo-audio'
import { device } from '../device'
import { systemQuestion } from '../systemQuestion'
import type { Microphone, Recorder } from './contract'

/** Enough for a recogniser and small enough for a bad network. */
const SPEECH = { ...RecordingPresets.HIGH_QUALITY!, sampleRate: 16_000, numberOfChannels: 1, bitRate: 32_000 }

function createRecorder({ metering = false } = {}): Recorder {
  const options = { ...SPEECH, isMeteringEnabled: metering }
  // The library lays a platform's own options over the common ones when it prepares, but not here.
  const native = new AudioModule.AudioRecorder({ ...options, ...options[device.os === 'ios' ? 'ios' : 'android'] })
  return {
    // With options each recording gets a file of its own.
    prepare: () => native.prepareToRecordAsync(options),
    record: () => native.record(),
    stop: () => native.stop(),
    get recording() {
      return native.isRecording
    },
    get uri() {
      return native.uri
    },
    level: () => native.getStatus().metering ?? null,
    remove: () => native.release(),
  }
}

export const microphone: Microphone = {
  permission: () => getRecordingPermissionsAsync(),
  requestPermission: () => systemQuestion(requestRecordingPermissionsAsync),
  createRecorder,
}
