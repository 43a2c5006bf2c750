import { useState } from 'react'
import { StyleSheet, Text } from 'react-native'
import { type AnnouncementItem, announcementCurrent, announcementSeen } from '@/api/notices'
import { CardButton, CardText, CardTitle, DimmedCard, useTurn } from '@/components/basic/DimmedCard'
import { listOf } from '@/lib/shape'
import { readRecord, writeRecord } from '@/services/storage/record'
import { useServerNews } from './useServerNews'

const SEEN_KEY = 'lanhe_ann_seen_v1'
const SEEN_KEPT = 30

async function seenIds(): Promise<unknown[]> {
  const seen = await readRecord(SEEN_KEY, listOf)
  return seen.state === 'value' ? seen.value : []
}

const markSeen = async (id: string) =>
  writeRecord(SEEN_KEY, [id, ...(await seenIds()).filter((other) => other !== id)].slice(0, SEEN_KEPT))

/** Shows the restaurant's present announcement, once on each phone. `onOpen` opens its page. */
export function AnnouncementPopup({ onOpen }: { onOpen: (path: string, title: string) => void }) {
  const [item, setItem] = useState<(AnnouncementItem & { id: string }) | null>(null)
  const visible = useTurn(item !== null)

  const check = async () => {
    const { item } = await announcementCurrent()
    const { id } = item
    setItem(id && !(await seenIds()).includes(id) ? { ...item, id } : null)
  }
  useServerNews(check, { firstMs: 4000, everyMs: 10 * 60 * 1000 })

  const close = (action: 'open' | 'close') => {
    if (!item) return
    setItem(null)
    void markSeen(item.id).catch(() => {})
    void announcementSeen(item.id, action).catch(() => {})
  }
  const open = () => {
    close('open')
    // The path is put behind the server's address: one like ".example.com" would lead to another host.
    const path = item?.cta?.path
    if (path?.startsWith('/')) onOpen(path, item?.title ?? '')
  }

  return (
    <DimmedCard visible={visible} onBack={() => close('close')}>
      {item && (
        <>
          <Text style={styles.sign}>📣</Text>
          <CardTitle>{item.title}</CardTitle>
          <CardText>{item.body}</CardText>
          {item.cta ? <CardButton label={item.cta.label || '去看看'} onPress={open} /> : null}
          <CardButton quiet={Boolean(item.cta)} label="知道了" onPress={() => close('close')} />
        </>
      )}
    </DimmedCard>
  )
}

const styles = StyleSheet.create({ sign: { fontSize: 40, lineHeight: 52, textAlign: 'center' } })
