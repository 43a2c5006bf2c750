import { logEvent } from '@/api/track'
import { messageOf } from '@/lib/messageOf'
import { pollUntil } from '@/lib/pause'
import { appStates } from '@/platform/appStates'
import { device } from '@/platform/device'
import { permissions } from '@/platform/permissions'
import { askMic } from '@/services/listening/askMic'

const MIC_REASON = '开语音通话时，豆卷要用麦克风听你说话。'
const MIC_FAILED_LINE = '麦克风授权没打开，先打字点吧'
const MIC_REFUSED_LINE = '麦克风没授权，先打字点吧（系统设置里开权限后回来说话）'

const BLUETOOTH_CONNECT = 'android.permission.BLUETOOTH_CONNECT'
const BLUETOOTH_RATIONALE = {
  title: '允许岚禾连接音频设备',
  message: '实时通话需要使用手机扬声器、听筒或已连接的蓝牙耳机。',
  yes: '允许',
  no: '暂不允许',
}

/** One second in all. */
const WAIT_FOR_FRONT = { rounds: 21, pauseMs: 50 }

export const requiresBluetoothConnect = (platform: string, version: string | number): boolean =>
  platform === 'android' && Number(version) >= 31

const isPermissionGranted = (answer: unknown, granted = 'granted') => answer === granted

async function askBluetooth(): Promise<boolean> {
  try {
    return isPermissionGranted(await permissions.request(BLUETOOTH_CONNECT, BLUETOOTH_RATIONALE))
  } catch (error) {
    logEvent('rtc_bluetooth_permission_fail', messageOf(error))
    return false
  }
}

/** The system's answer comes a moment before the word that the app is in front again. */
async function isBackInFront(): Promise<boolean> {
  const inFront = () => appStates.current() === 'active'
  await pollUntil(async () => inFront(), Boolean, WAIT_FOR_FRONT)
  return inFront()
}

/** `refusal` is the line for a microphone that is not to be had; null when the user has left meanwhile. */
export type Devices = { bluetoothOk: boolean } | { refusal: string } | null

/** Asks for what a call needs, for as long as it is `wanted`. Never rejects. */
export async function askForDevices(wanted: () => boolean): Promise<Devices> {
  const mic = await askMic(MIC_REASON).catch((error) => logEvent('mic_permission_fail', messageOf(error)))
  if (!mic) return { refusal: MIC_FAILED_LINE }
  if (!(await isBackInFront()) || !wanted()) return null
  if (!mic.granted) return { refusal: MIC_REFUSED_LINE }
  if (!requiresBluetoothConnect(device.os, device.osVersion)) return { bluetoothOk: true }
  const bluetoothOk = await askBluetooth()
  return (await isBackInFront()) ? { bluetoothOk } : null
}
