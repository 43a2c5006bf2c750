import {
  AudioModule,
  getRecordingPermissionsAsync,
  RecordingPresets,
  requestRecordingPermissionsAsync,
} from 'expo-audio'
import type { Microphone, Recorder } from './contract'

function createRecorder({ metering = false } = {}): Recorder {
  const native = new AudioModule.AudioRecorder({ ...RecordingPresets.HIGH_QUALITY, isMeteringEnabled: metering })
  return {
    prepare: () => native.prepareToRecordAsync(),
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
  requestPermission: () => requestRecordingPermissionsAsync(),
  createRecorder,
}
