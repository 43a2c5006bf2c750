import { type Ref, useState } from 'react'
import { Image, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { ReviewButton } from '@/components/reviews/ReviewButton'
import { abs, ateLine, RV, starText } from '@/components/reviews/reviewStyles'
import { usePosterShare } from '@/components/reviews/usePosterShare'
import { succeeds } from '@/lib/succeeds'
import { clipboard } from '@/platform/clipboard'
import { viewCapture } from '@/platform/viewCapture'
import { useAuth } from '@/services/account/auth'
import { BOX_INSET, Box, PAGE_MARGIN, words } from './Box'
import type { ReviewResult } from './checkin'
import { bigLine, copiedText, posterText, resultMessage } from './checkinLines'
import type { PhotoTile } from './photoTiles'

const WIDEST_POSTER = 360

export function Result({ result, onWall, onAgain }: { result: ReviewResult; onWall: () => void; onAgain: () => void }) {
  return (
    <>
      <Box>
        <Text accessibilityRole="alert" style={styles.big}>
          {bigLine(result)}
        </Text>
        <Text style={[words.plain, words.centred]}>{resultMessage(result)}</Text>
      </Box>
      {result.status === 'public' && <Sharing result={result} />}
      <View style={styles.buttons}>
        <ReviewButton quiet label="看看大家晒的" onPress={onWall} style={styles.button} />
        <ReviewButton quiet label="再晒一单" onPress={onAgain} style={styles.button} />
      </View>
    </>
  )
}

function Sharing({ result }: { result: ReviewResult }) {
  const [copied, setCopied] = useState(false)
  const { poster, busy, share } = usePosterShare({
    capture: (view) => viewCapture.toJpeg(view, 0.92),
    mimeType: 'image/jpeg',
    title: '发朋友圈',
    failureTitle: '没分享出去',
  })
  const copyText = async () => {
    if (await succeeds(clipboard.copy(copiedText(result)))) setCopied(true)
  }
  return (
    <Box title="发个朋友圈，让朋友也来尝尝">
      <Poster ref={poster} result={result} />
      <Text style={words.small}>点「发朋友圈 / 分享」→ 选微信 → 朋友圈。朋友注册全场 7 折，你还能再拿邀请积分。</Text>
      <View style={styles.buttons}>
        <ReviewButton quiet label={copied ? '已复制' : '复制我写的话'} onPress={copyText} style={styles.button} />
        <ReviewButton label={busy ? '正在生成…' : '发朋友圈 / 分享'} onPress={share} style={styles.button} />
      </View>
    </Box>
  )
}

function Poster({ result, ref }: { result: ReviewResult; ref: Ref<View> }) {
  const width = Math.min(useWindowDimensions().width - 2 * (PAGE_MARGIN + BOX_INSET), WIDEST_POSTER)
  const phone = useAuth(({ user }) => user?.phone_full)
  const { photo, stars, dishes } = result
  return (
    <View ref={ref} collapsable={false} style={[styles.poster, { width }]}>
      {photo && <SquarePhoto photo={photo} side={width} />}
      <View style={styles.words}>
        <Text style={styles.stars}>{starText(stars)}</Text>
        <Text numberOfLines={5} style={styles.text}>
          {posterText(result)}
        </Text>
        {dishes.length > 0 && (
          <Text numberOfLines={2} style={styles.small}>
            {ateLine(dishes)}
          </Text>
        )}
        <View style={styles.rule} />
        <Text style={styles.brand}>岚禾 LANHE</Text>
        <Text style={styles.small}>蒙古族现做美食 · 北京青岗苇溪庄</Text>
        <Text
          style={styles.small}
        >{`应用商店搜「岚禾」，注册全场 7 折${phone ? `\n注册时邀请人填 ${phone}` : ''}`}</Text>
      </View>
    </View>
  )
}

/** The frame crops it: a browser's capture paints a picture sharp only when it has its own shape. */
function SquarePhoto({ photo: { local, thumb, aspect }, side }: { photo: PhotoTile; side: number }) {
  const size = { width: side * Math.max(1, aspect), height: side / Math.min(1, aspect) }
  return (
    <View style={[styles.frame, { height: side }]}>
      <Image source={{ uri: local || abs(thumb) }} resizeMethod="resize" fadeDuration={0} style={size} />
    </View>
  )
}

const styles = StyleSheet.create({
  big: { color: RV.pine, fontSize: 26, lineHeight: 36, fontWeight: '800', textAlign: 'center' },
  buttons: { flexDirection: 'row', gap: 10 },
  button: { flex: 1, paddingHorizontal: 4 },
  poster: { alignSelf: 'center', backgroundColor: RV.paper },
  frame: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  words: { gap: 4, padding: 18 },
  stars: { color: RV.gold, fontSize: 18, lineHeight: 24 },
  text: { color: RV.ink, fontSize: 16, lineHeight: 25, fontWeight: '600' },
  small: { color: RV.mute, fontSize: 12, lineHeight: 19 },
  rule: { width: 32, height: 2, marginVertical: 8, backgroundColor: RV.gold },
  brand: { color: RV.pine, fontSize: 18, lineHeight: 24, fontWeight: '800' },
})
