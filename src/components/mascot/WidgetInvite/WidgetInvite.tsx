import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { daysTogether, petText, whenLoaded } from '@/companion/mascot/activity'
import {
  accept,
  decline,
  INVITE_KEY,
  INVITE_LINE,
  markShown,
  recordVisit,
  shouldInvite,
  type WidgetInviteState,
} from '@/companion/mascot/widgetInvite'
import { CardButton, CardText, DimmedCard, useTurn } from '@/components/basic/DimmedCard'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { fieldsOf } from '@/lib/shape'
import { device } from '@/platform/device'
import { readRecord, writeRecord } from '@/services/storage/record'
import { WidgetDemo } from './WidgetDemo'

const save = (record: WidgetInviteState) => writeRecord(INVITE_KEY, record).catch(() => {})

/** Counts this visit. Gives the record when it is time to invite, else null. */
async function invitation(): Promise<WidgetInviteState | null> {
  const stored = await readRecord(INVITE_KEY, fieldsOf)
  if (stored.state === 'unreadable') return null
  await whenLoaded()
  const visited = recordVisit(stored.state === 'value' ? stored.value : null)
  const invited = shouldInvite(visited, { platform: device.os, days: daysTogether() })
  const record = invited ? markShown(visited) : visited
  await save(record)
  return invited ? record : null
}

/** 豆卷 asks to live on the phone's home screen, and shows how. Stays closed on phones without its widget. */
export function WidgetInvite() {
  const [record, setRecord] = useState<WidgetInviteState | null>(null)
  const [demo, setDemo] = useState(false)
  const visible = useTurn(record !== null)

  useEffect(() => {
    if (device.os !== 'ios') return
    let gone = false
    void invitation().then((found) => {
      if (!gone) setRecord(found)
    })
    return () => {
      gone = true
    }
  }, [])

  const close = () => setRecord(null)
  return (
    <DimmedCard label="把豆卷放到桌面" visible={visible} onBack={close}>
      {demo ? (
        <WidgetDemo onClose={close} />
      ) : (
        <>
          <DoujuanLive size={150} state="happy" lively shadow={false} />
          <CardText style={{ textAlign: 'center' }}>{petText(INVITE_LINE)}</CardText>
          <View>
            <CardButton
              label="带我去"
              onPress={() => {
                void save(accept(record))
                setDemo(true)
              }}
            />
            <CardButton
              quiet
              label="以后再说"
              onPress={() => {
                void save(decline(record))
                close()
              }}
            />
          </View>
        </>
      )}
    </DimmedCard>
  )
}
