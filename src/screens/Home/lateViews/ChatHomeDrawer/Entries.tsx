/*
 * Lays out the drawer's content: the member row, the places to go, the dining modes, recent lines
 * of talk and two buttons fixed at the foot. Every press goes through `closeAnd`, which shuts the
 * drawer and then runs the parent's action, so nothing here navigates by itself. `Member`, `Place`
 * and `Pill` are looks around one pressable, `Entry`, which carries the accessibility props. The
 * one thing fetched here is the face log, read anew whenever the drawer becomes visible.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { ScrollView, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import type { User } from '@/api/account'
import { getFaceLog } from '@/companion/mascot/faceLog'
import { Avatar } from '@/components/basic/Avatar'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import type { DineMode } from '@/constants/dineMode'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { memberLine, recentLines } from './lines'

export interface DineModeView {
  mode: DineMode
  label: string
  icon: IconName
  /** The present mode. */
  on: boolean
  /** Not to be had now; it can be chosen all the same. */
  off: boolean
}

type Action = () => void

/**
 * All actions but `onClose` are optional: an entry without one still stands there and merely
 * closes the drawer, except for the Douyin entry, which is left out.
 */
export interface DrawerProps<Mode extends DineModeView> {
  visible: boolean
  /** Every entry calls this before its own action. */
  onClose: Action
  /**
   * Null and undefined are drawn alike, as the invitation to sign in.
   */
  user?: User | null
  /** Stands beside "我的订单". */
  orderTag?: string
  /** Red packets that wait to be claimed. */
  promoCount?: number
  /**
   * Missing or empty leaves out the whole block, title included.
   */
  modes?: readonly Mode[]
  onProfile?: Action
  onLogin?: Action
  onMenu?: Action
  onOrders?: Action
  onPromo?: Action
  onCoupons?: Action
  /** Without it there is no such entry. */
  onDouyin?: Action
  onGame?: Action
  onSquare?: Action
  onHuman?: Action
  /**
   * Gets the row that was passed in `modes`, so a caller with a wider `Mode` has its own fields
   * back.
   */
  onMode?: (mode: Mode) => void
  onNewChat?: Action
  /**
   * Shared by the button at the foot and by each recent line; the line's text is not handed over.
   */
  onHistory?: Action
}

/**
 * Used for the picture and for the empty circle alike, so the row keeps its size when somebody
 * signs in.
 */
const AVATAR = 46

/** What the drawer holds, from the member at its top to the buttons at its foot. */
export function Entries<Mode extends DineModeView>(props: DrawerProps<Mode>) {
  const { visible, onClose, user, orderTag, promoCount = 0, modes = [] } = props
  // Null and an empty list differ: while null, neither the lines nor the "nothing yet" text is
  // drawn, so that text doesn't flash up before the log is read.
  const recent = useRecentLines(visible)
  // Closing comes first, so that the drawer is already on its way out when the action opens a
  // screen or sheet. With no action it just closes, which is all the current place, the chat
  // itself, has to do.
  const closeAnd = (action?: Action) => () => {
    onClose()
    action?.()
  }
  // The recent texts can serve as React keys because `recentLines` returns each text once. The
  // mode pills are keyed by `mode`, so a mode may stand in `modes` only once.
  return (
    <>
      <ScrollView contentContainerStyle={styles.content}>
        <Member user={user} onPress={closeAnd(user ? props.onProfile : props.onLogin)} />
        <Place icon="chat-outline" label="跟豆卷聊天" current onPress={closeAnd()} />
        <Place icon="silverware-fork-knife" label="菜单点餐" onPress={closeAnd(props.onMenu)} />
        <Place icon="clipboard-text-outline" label="我的订单" tag={orderTag} onPress={closeAnd(props.onOrders)} />
        <Place icon="gift-outline" label="活动" onPress={closeAnd(props.onPromo)} />
        <Place
          icon="ticket-percent-outline"
          label="红包 · 优惠券"
          tag={promoCount > 0 ? `${promoCount} 个没领` : ''}
          onPress={closeAnd(props.onCoupons)}
        />
        {props.onDouyin && (
          <Place icon="ticket-confirmation-outline" label="抖音券兑换" onPress={closeAnd(props.onDouyin)} />
        )}
        <Place icon="gamepad-variant-outline" label="玩游戏 · 苇溪庄街坊" onPress={closeAnd(props.onGame)} />
        <Place icon="fountain-pen-tip" label="大家在写" onPress={closeAnd(props.onSquare)} />
        <Place icon="headset" label="找人工" onPress={closeAnd(props.onHuman)} />

        {modes.length > 0 && (
          <Block title="怎么吃">
            <View style={styles.pills}>
              {modes.map((mode) => (
                <Pill key={mode.mode} {...mode} onPress={closeAnd(() => props.onMode?.(mode))} />
              ))}
            </View>
          </Block>
        )}

        <Block title="以前聊过的">
          {recent?.length === 0 && <Text style={[styles.recentText, styles.nothing]}>还没跟豆卷说过话</Text>}
          {recent?.map((text) => (
            <Entry key={text} label={text} style={styles.recent} onPress={closeAnd(props.onHistory)}>
              <Text numberOfLines={1} style={styles.recentText}>
                {text}
              </Text>
            </Entry>
          ))}
        </Block>
      </ScrollView>
      {/* Outside what scrolls: on a short phone nobody would find them under the edge. */}
      <View style={[styles.pills, styles.foot]}>
        <Pill icon="history" label="聊天记录" onPress={closeAnd(props.onHistory)} />
        <Pill icon="chat-plus-outline" label="新对话" onPress={closeAnd(props.onNewChat)} />
      </View>
    </>
  )
}

/** Null until the log has been read. */
function useRecentLines(visible: boolean): string[] | null {
  const [lines, setLines] = useState<string[] | null>(null)
  useEffect(() => {
    // Runs on each opening, not just the first, so that what was said since then shows up. Until
    // the new log arrives the lines from the last opening stay.
    if (visible) void getFaceLog().then((log) => setLines(recentLines(log)))
  }, [visible])
  return lines
}

/**
 * `label` is what a screen reader says in place of the children, so texts drawn inside, such as a
 * tag, need `hint` to be heard.
 */
interface EntryProps {
  label: string
  onPress: Action
  selected?: boolean
  hint?: string
  style: StyleProp<ViewStyle>
  children: ReactNode
}

/**
 * The base of each row and pill. The pressed style comes after the caller's own, so its opacity
 * wins.
 */
function Entry({ label, onPress, selected, hint, style, children }: EntryProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      accessibilityHint={hint}
      aria-selected={selected}
      onPress={onPress}
      style={({ pressed }) => [style, pressed && styles.pressed]}
    >
      {children}
    </Pressable>
  )
}

/**
 * The same `user` decides the label, the picture and both texts here, and in `Entries` whether a
 * press leads to the profile or to the login. A user with an empty name is greeted as "岚禾会员".
 */
function Member({ user, onPress }: { user?: User | null; onPress: Action }) {
  return (
    <Entry label={user ? '会员与订单' : '登录或注册'} style={styles.member} onPress={onPress}>
      {user ? (
        <Avatar initial={user.name} seed={user.id} uri={user.writer_avatar_url} size={AVATAR} />
      ) : (
        <View style={styles.nobody}>
          <Icon name="account-outline" size={26} color={food.goldInk} />
        </View>
      )}
      <View style={styles.words}>
        <Text numberOfLines={1} style={styles.name}>
          {user ? user.name || '岚禾会员' : '登录 / 注册'}
        </Text>
        <Text style={styles.standing}>{user ? memberLine(user) : '登录后是会员，全场会员价'}</Text>
      </View>
    </Entry>
  )
}

/**
 * `Pill` builds on these props too, though it draws neither `tag` nor `current`.
 */
interface PlaceProps {
  icon: IconName
  label: string
  tag?: string
  current?: boolean
  onPress: Action
}

/**
 * The tag is drawn and also read out as the hint. An empty tag, as for no order or no packets,
 * becomes null, since React Native takes text only inside a `Text`.
 */
function Place({ icon, label, tag, current, onPress }: PlaceProps) {
  return (
    <Entry
      label={label}
      hint={tag}
      selected={current}
      style={[styles.place, current && styles.current]}
      onPress={onPress}
    >
      <Icon name={icon} size={21} color={current ? food.basket : colors.muted} />
      <Text style={[styles.placeText, current && styles.currentText]}>{label}</Text>
      {tag ? <Text style={styles.tag}>{tag}</Text> : null}
    </Entry>
  )
}

/**
 * A titled section under a hairline; the title is marked as a header, so that screen readers can
 * jump to it.
 */
function Block({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.block}>
      <Text accessibilityRole="header" style={styles.blockTitle}>
        {title}
      </Text>
      {children}
    </View>
  )
}

/**
 * A pill that is `off` looks dim but keeps its `onPress`, so it can still be chosen. The foot's
 * buttons pass neither `on` nor `off` and get the plain look.
 */
function Pill({ icon, label, on, off, onPress }: PlaceProps & { on?: boolean; off?: boolean }) {
  // One colour for icon and text; `on` is asked first and wins if both are set.
  const color = on ? food.onBasket : off ? colors.fog : colors.white
  return (
    <Entry label={label} selected={on} style={[styles.pill, on && styles.on, off && styles.off]} onPress={onPress}>
      <Icon name={icon} size={16} color={color} />
      <Text style={[styles.pillText, { color }]}>{label}</Text>
    </Entry>
  )
}

/**
 * Pills start from 40% of the row and grow: two fit beside the gap and a third would need 120%, so
 * four modes make two rows of two. The tag's `overflow` lets its rounded corners clip the
 * background.
 */
const styles = StyleSheet.create({
  content: { paddingHorizontal: 12, paddingTop: 6 },
  pressed: { opacity: 0.6 },
  member: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    marginBottom: 4,
    padding: 10,
    borderRadius: radii.lg,
    backgroundColor: food.goldTint,
  },
  nobody: {
    alignItems: 'center',
    justifyContent: 'center',
    width: AVATAR,
    height: AVATAR,
    borderRadius: AVATAR / 2,
    backgroundColor: food.plate,
  },
  words: { flex: 1, gap: 2 },
  name: { color: colors.white, fontSize: 17, lineHeight: 23, fontWeight: '700' },
  standing: { color: food.goldInk, fontSize: 12, lineHeight: 17 },
  place: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 42,
    paddingHorizontal: 12,
    borderRadius: radii.md,
  },
  current: { backgroundColor: colors.panelSoft },
  placeText: { flex: 1, color: colors.white, fontSize: 15, lineHeight: 21 },
  currentText: { color: food.basket, fontWeight: '700' },
  tag: {
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: 10,
    backgroundColor: food.goldTint,
    color: food.goldInk,
    fontSize: 12,
    lineHeight: 16,
    fontWeight: '600',
    overflow: 'hidden',
  },
  block: {
    marginTop: 10,
    marginHorizontal: 12,
    paddingTop: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: colors.line,
  },
  blockTitle: { marginBottom: 6, color: colors.muted, fontSize: 12, lineHeight: 17, letterSpacing: 1 },
  pills: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  foot: { paddingHorizontal: 24, paddingTop: 8, paddingBottom: 12 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    flexGrow: 1,
    flexBasis: '40%',
    gap: 5,
    minHeight: 38,
    paddingHorizontal: 4,
    borderRadius: 19,
    backgroundColor: colors.panelSoft,
  },
  on: { backgroundColor: food.basket },
  off: { backgroundColor: colors.darkBg },
  pillText: { flexShrink: 1, fontSize: 13, fontWeight: '600' },
  recent: { justifyContent: 'center', minHeight: 40 },
  recentText: { color: colors.white, fontSize: 14, lineHeight: 20 },
  nothing: { paddingVertical: 8, color: colors.muted },
})
