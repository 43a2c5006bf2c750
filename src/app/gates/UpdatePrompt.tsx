import { useRef, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { appUpdateCheck, appUpdateGift, type UpdateInfo } from '@/api/notices'
import { CardButton, CardText, CardTitle, DimmedCard, useTurn } from '@/components/basic/DimmedCard'
import { settings } from '@/constants/settings'
import { colors, radii } from '@/constants/theme'
import { fieldsOf } from '@/lib/shape'
import { links } from '@/platform/links'
import { auth } from '@/services/account/auth'
import { APP_DOWNLOAD_URL } from '@/services/share'
import { readRecord, writeRecord } from '@/services/storage/record'
import { useServerNews } from './useServerNews'

const LATER_KEY = 'lanhe_update_later_v1'
const HOUR_MS = 3600 * 1000

/** Opens the store, or where it can't be opened the maker's own download page. */
export async function openStore({ url, fallback_url }: UpdateInfo): Promise<void> {
  await links
    .open(url || `market://details?id=${settings.appId}`)
    .catch(() => links.open(fallback_url || `${APP_DOWNLOAD_URL}?src=update`))
    .catch(() => {})
}

async function isPostponed(version: string): Promise<boolean> {
  const later = await readRecord(LATER_KEY, fieldsOf)
  return later.state === 'value' && later.value.v === version && Date.now() - Number(later.value.at) < 24 * HOUR_MS
}

/** Tells of a newer version, and hands out the points that thank for an update. */
export function UpdatePrompt() {
  const [points, setPoints] = useState<number | null>(null)
  const [update, setUpdate] = useState<UpdateInfo | null>(null)
  const running = useRef(false)
  const visible = useTurn(points !== null || update !== null)

  const check = async () => {
    if (running.current) return
    running.current = true
    try {
      const found = await appUpdateCheck()
      if (found.gift_ready === true) {
        const gift = await appUpdateGift().catch(() => null)
        if (gift?.ok === true) {
          setPoints(gift.points ?? 0)
          void auth.refreshMe()
        }
      }
      if (found.has_update !== true || !found.latest) setUpdate(null)
      else if (!(await isPostponed(found.latest))) setUpdate(found)
    } finally {
      running.current = false
    }
  }
  useServerNews(check, { firstMs: 2500, everyMs: 6 * HOUR_MS })

  const postpone = () => {
    void writeRecord(LATER_KEY, { v: update?.latest, at: Date.now() }).catch(() => {})
    setUpdate(null)
  }

  if (points !== null) {
    const close = () => setPoints(null)
    return (
      <DimmedCard visible={visible} onBack={close}>
        <Text style={styles.sign}>🎁</Text>
        <CardTitle>更新成功</CardTitle>
        <Text style={styles.points}>送你 {points} 积分</Text>
        <CardText style={styles.note}>已经到账，1 积分 = 1 元，下单直接抵钱</CardText>
        <CardButton label="收下了" onPress={close} />
      </DimmedCard>
    )
  }
  return (
    <DimmedCard visible={visible} onBack={postpone}>
      {update && (
        <>
          <Text style={styles.sign}>🆕</Text>
          <CardTitle>{update.title || '岚禾有新版了'}</CardTitle>
          {update.notes?.length ? <CardText>{update.notes.map((note) => `· ${note}`).join('\n')}</CardText> : null}
          {update.gift_text ? (
            <View style={styles.gift}>
              <Text style={styles.giftText}>🎁 {update.gift_text}</Text>
            </View>
          ) : null}
          <CardButton label="去更新" onPress={() => void openStore(update)} />
          <CardButton quiet label="以后再说" onPress={postpone} />
        </>
      )}
    </DimmedCard>
  )
}

const styles = StyleSheet.create({
  sign: { fontSize: 40, lineHeight: 52, textAlign: 'center' },
  points: { color: colors.white, fontSize: 28, lineHeight: 36, fontWeight: '800', textAlign: 'center' },
  note: { fontSize: 14, textAlign: 'center' },
  gift: { padding: 12, borderRadius: radii.md, backgroundColor: colors.panelSoft },
  giftText: { color: colors.white, fontSize: 15, lineHeight: 22 },
})
