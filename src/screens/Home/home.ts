import type { FaceLogLine } from '@/companion/mascot/faceLog'
import { type Chat, createChat } from '@/companion/turn/chat/chat'
import type { Target } from '@/companion/turn/target'
import { lateCode } from '@/lib/lateCode'
import { createStore } from '@/lib/store'
import { keyboards } from '@/platform/keyboards'
import { openGame, openSquare } from '@/services/navigation'

/** The cards, the drawer and the sheets. The first screen is drawn and usable without them. */
export const lateViews = lateCode(() => import('./lateViews/lateViews'))

/** Whoever needs them asks again: the first try may have met no network. */
export const fetchLateViews = () => void lateViews.load().catch(() => {})

export type Home = ReturnType<typeof createHome>

/** The conversation, and what is open around it. It lives as long as the screen; its parts are handed this. */
export function createHome(open: (target: Target) => void) {
  const plusOpen = createStore(false)
  const drawerOpen = createStore(false)
  /** Null while the log is closed. */
  const logList = createStore<FaceLogLine[] | null>(null)
  const closePlus = () => plusOpen.set(false)

  function closeInput() {
    keyboards.dismiss()
    closePlus()
  }

  const lateCall = lateCode(async () => (await import('./Call/joinCall')).joinCall(chat))
  const chat: Chat = createChat({
    lateCall,
    open(target) {
      closeInput()
      open(target)
    },
    onCards(cards) {
      if (cards.length)
        lateViews.load().then(
          (late) => late.actOnNotices(cards),
          () => {},
        )
    },
  })
  const { go } = chat

  return {
    chat,
    lateCall,
    plusOpen,
    drawerOpen,
    logList,
    closePlus,
    closeInput,
    go,
    openSquare: () => openSquare({ navigate: go }),
    openGame: () => openGame({ navigate: go }),

    openDrawer() {
      chat.interrupt()
      closeInput()
      fetchLateViews()
      drawerOpen.set(true)
    },

    togglePlus() {
      chat.interrupt()
      keyboards.dismiss()
      plusOpen.update((now) => !now)
    },

    switchInputMode() {
      closeInput()
      chat.switchInputMode()
    },
  }
}
