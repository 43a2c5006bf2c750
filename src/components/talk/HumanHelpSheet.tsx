import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { BarPill } from '@/components/basic/BarPill'
import { BottomSheet } from '@/components/basic/BottomSheet'
import { MainButton } from '@/components/basic/MainButton'
import { Pressable } from '@/components/basic/Pressable'
import { SheetClose } from '@/components/basic/SheetClose'
import { food } from '@/constants/foodStyles'
import { colors } from '@/constants/theme'
import { callHuman, knownHumanContact, loadHumanContact } from '@/services/humanHelp'
import { openWecomChat } from '@/services/wecomChat'

const PATIENCE_MS = 8000

/** Asks at every opening. Whoever has waited too long is told so; a reply that comes later is still taken. */
function useContact(visible: boolean) {
  const [contact, setContact] = useState(knownHumanContact)
  const [failed, setFailed] = useState(false)
  useEffect(() => {
    if (!visible) return
    let open = true
    const giveUp = () => open && setFailed(true)
    const timer = setTimeout(giveUp, PATIENCE_MS)
    setFailed(false)
    loadHumanContact().then((found) => (found.phone || found.wecom_url ? setContact(found) : giveUp()), giveUp)
    return () => {
      open = false
      clearTimeout(timer)
    }
  }, [visible])
  return { contact, failed: failed && !contact }
}

/** The two ways to a person: a chat, or the phone. */
export function HumanHelpSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const { contact, failed } = useContact(visible)
  const leaveFor = (open: () => Promise<void>) => () => {
    void open()
    onClose()
  }
  return (
    <BottomSheet label="找人工" visible={visible} onClose={onClose}>
      <Text accessibilityRole="header" style={styles.title}>
        找人工
      </Text>
      <Text style={styles.text}>点「微信找人工」，会跳到你的微信里，和岚禾的工作人员一对一说；着急就打电话。</Text>
      <View style={[styles.ways, !contact && styles.waiting]}>
        {contact?.wecom_url ? (
          <MainButton label="💬 微信找人工" onPress={leaveFor(() => openWecomChat(contact.wecom_url))} />
        ) : null}
        {contact?.phone ? (
          <Pressable
            accessibilityRole="button"
            onPress={leaveFor(() => callHuman(contact.phone))}
            style={({ pressed }) => [styles.call, pressed && styles.pressed]}
          >
            <Text style={styles.callText}>📞 打电话 {contact.phone}</Text>
          </Pressable>
        ) : null}
        {!contact && !failed && <ActivityIndicator color={colors.fog} />}
        {failed && (
          <Text accessibilityRole="alert" style={styles.failure}>
            网络不太好，没拿到联系方式，等一下再点。
          </Text>
        )}
      </View>
      <SheetClose label="关掉" onPress={onClose} />
    </BottomSheet>
  )
}

/** A small pill for a top bar, with a sheet of its own. */
export function HumanHelpButton({ night = false }: { night?: boolean }) {
  const [open, setOpen] = useState(false)
  return (
    <>
      <BarPill icon="headset" word="人工" accessibilityLabel="找人工" night={night} onPress={() => setOpen(true)} />
      <HumanHelpSheet visible={open} onClose={() => setOpen(false)} />
    </>
  )
}

const styles = StyleSheet.create({
  pressed: { opacity: 0.6 },
  title: { color: colors.white, fontSize: 21, lineHeight: 28, fontWeight: '800' },
  text: { marginTop: 8, color: colors.muted, fontSize: 15, lineHeight: 23 },
  ways: { gap: 10, marginTop: 18 },
  // As high as the two buttons, so that the sheet stands still when they come.
  waiting: { justifyContent: 'center', minHeight: 118 },
  call: {
    justifyContent: 'center',
    minHeight: 54,
    paddingHorizontal: 16,
    borderRadius: 27,
    borderWidth: 1,
    borderColor: food.basket,
  },
  callText: { color: food.basket, fontSize: 17, fontWeight: '700', textAlign: 'center' },
  failure: { color: food.goldInk, fontSize: 15, lineHeight: 23, textAlign: 'center' },
})
