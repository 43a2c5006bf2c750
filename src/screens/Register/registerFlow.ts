import type { Registration } from '@/api/account'
import { perksOf } from '@/api/menu'
import { errorText } from '@/lib/errorText'
import { fixedLine } from '@/lib/fixedLine'
import { digitsOf, groupedPhone, maskedPhone, spokenDigits } from '@/lib/mobileNumber'
import { fieldsOf, numberOf } from '@/lib/shape'
import { createStore, type Readable } from '@/lib/store'
import type { HoldToTalk } from '@/services/listening/holdToTalk'
import { perkLines } from '@/services/ordering/pricing'

// Signing in as a talk with the companion: a mobile number, said or typed, then the code from the SMS.

interface RegisterMessage {
  id: string
  from: 'ai' | 'me'
  text: string
}

interface RegisterState {
  lines: RegisterMessage[]
  step: 'phone' | 'code'
  mode: 'voice' | 'keyboard'
  /** One exchange with the server at a time; while it runs, nothing else can be started. */
  busy: boolean
  text: string
  referrer: string
  /** Seconds until another code may be asked for. */
  countdown: number
}

interface RegisterEffects {
  sendCode(phone: string): Promise<{ retry_after_seconds?: number }>
  registerUser(phone: string, code: string, name: string, inviter?: string): Promise<Registration>
  loginDone(answer: Registration): Promise<void>
  hold: Pick<HoldToTalk, 'getSnapshot' | 'press' | 'release' | 'cancel'>
  /** Speaks a line aloud in place of the one before. */
  speak(text: string): void
  leave(): void
}

export interface RegisterFlow extends Readable<RegisterState> {
  type(text: string): void
  typeReferrer(text: string): void
  setMode(mode: 'voice' | 'keyboard'): void
  submitTyped(): Promise<void>
  confirmRegister(typed?: string): Promise<void>
  resendCode(): Promise<void>
  changePhone(): void
  press(): Promise<void>
  release(): Promise<void>
  /** The phone has taken the finger away: a number that was about to be corrected gets no SMS. */
  cut(): void
  close(): void
}

const WELCOME = '来，把手机号告诉我，我帮你把会员办了。\n按住下面的按钮念一遍就行，想打字点左边键盘。'
const RESEND_AFTER_S = 60
const LEAVE_AFTER_MS = 1800
const CODE_LENGTH = 6
const CODE_LASTS_S = 5 * 60

/** The mobile number in what was said or typed, or null. */
export function phoneIn(text: string): string | null {
  // Read out, 洞 stands for 0, as 幺 does for 1; in an address it would be a place name.
  const digits = digitsOf(spokenDigits(text.replaceAll('洞', '0')))
  // A 1 that was only a word (我念一下) stands before the number often enough.
  return digits.match(/1[3-9]\d{9}/)?.[0] ?? digits.match(/1\d{10}/)?.[0] ?? null
}

const waitOf = (error: unknown) => numberOf(fieldsOf(error).retryAfterSeconds) ?? 0

let count = 0
const line = (from: RegisterMessage['from'], text: string): RegisterMessage => ({ id: `r${++count}`, from, text })

export function createRegisterFlow(effects: RegisterEffects): RegisterFlow {
  const state = createStore<RegisterState>({
    lines: [line('ai', WELCOME)],
    step: 'phone',
    mode: 'voice',
    busy: false,
    text: '',
    referrer: '',
    countdown: 0,
  })
  const now = state.getSnapshot
  const change = (part: Partial<RegisterState>) => state.update((before) => ({ ...before, ...part }))

  let open = true
  let phone = ''
  let ticking: ReturnType<typeof setInterval> | undefined
  let leaving: ReturnType<typeof setTimeout> | undefined

  const add = (message: RegisterMessage) => change({ lines: [...now().lines, message] })
  const say = (text: string) => {
    if (!open) return
    add(line('ai', text))
    effects.speak(text)
  }

  /** Counts by the clock: while the user reads the SMS in another app, timers stand still. */
  const countDown = (seconds: number) => {
    clearInterval(ticking)
    const until = Date.now() + seconds * 1000
    const tick = () => {
      const countdown = Math.max(0, Math.ceil((until - Date.now()) / 1000))
      change({ countdown })
      if (!countdown) clearInterval(ticking)
    }
    if (seconds > 0 && open) ticking = setInterval(tick, 1000)
    change({ countdown: seconds })
  }

  const exchange = async (step: () => Promise<void>) => {
    change({ busy: true })
    await step().finally(() => change({ busy: false }))
  }

  const send = async (sent: () => void, failed: (reason: string, wait: number) => string) => {
    try {
      const answer = await effects.sendCode(phone)
      countDown(Math.max(1, Math.round(Number(answer.retry_after_seconds)) || RESEND_AFTER_S))
      change({ text: '' })
      sent()
    } catch (error) {
      const wait = waitOf(error)
      if (wait) countDown(wait)
      say(failed(errorText(error), wait))
    }
  }

  const askForCode = () => change({ step: 'code', mode: 'keyboard', text: '' })

  const gotPhone = async (text: string) => {
    const found = phoneIn(text)
    if (!found) return say(fixedLine('没听清号码，再念一遍？一位一位慢慢说也行。'))
    phone = found
    add(line('me', groupedPhone(phone)))
    await exchange(() =>
      send(
        () => {
          askForCode()
          say(`验证码已发到 ${maskedPhone(phone)}，5 分钟内有效。收到后输入 6 位数字，再点确认。`)
        },
        (reason, wait) => {
          // A longer wait has another reason than a code that is still good, as too many of them today.
          if (!wait || wait > CODE_LASTS_S) return `出岔子了：${reason}。再试一次。`
          askForCode()
          return `${reason}。短信已经收到的话，直接输入里面的 6 位数字，再点确认。`
        },
      ),
    )
  }

  const welcomeMember = async (answer: Registration) => {
    change({ step: 'phone', text: '' })
    countDown(0)
    await effects.loginDone(answer)
    if (!open) return
    const perks = perkLines(perksOf(answer.opening))
    say(
      [
        '成了！你现在是岚禾会员。',
        perks.length ? `${perks.join('；')}。` : '',
        answer.referral?.ok === true ? '推荐你的朋友也收到了一份到店免费体验。' : '',
        '先看看今天吃啥？',
      ].join(''),
    )
    clearTimeout(leaving)
    leaving = setTimeout(effects.leave, LEAVE_AFTER_MS)
  }

  const confirmRegister = async (typed?: string) => {
    if (now().busy) return
    const code = digitsOf(typed ?? now().text).slice(0, CODE_LENGTH)
    if (code.length !== CODE_LENGTH) return say(fixedLine('请输入短信里的 6 位验证码。'))
    const { referrer } = now()
    const inviter = /^1\d{10}$/.test(referrer) && referrer !== phone ? referrer : undefined
    await exchange(async () => {
      try {
        await welcomeMember(await effects.registerUser(phone, code, `牧民${phone.slice(-4)}`, inviter))
      } catch (error) {
        const wait = waitOf(error)
        if (wait) countDown(wait)
        say(wait ? errorText(error) : `${errorText(error)}。再对一下验证码？`)
        change({ text: '' })
      }
    })
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,

    type: (text) => change({ text: now().step === 'code' ? digitsOf(text).slice(0, CODE_LENGTH) : text }),
    typeReferrer: (text) => change({ referrer: digitsOf(text).slice(0, 11) }),
    setMode: (mode) => change({ mode }),
    confirmRegister,

    submitTyped: async () => {
      const text = now().text.trim()
      if (!text || now().busy) return
      // The number stays in the field until its code is on the way: after a failure it is sent again.
      if (now().step === 'phone') return gotPhone(text)
      change({ text: '' })
      add(line('me', '••••••'))
      await confirmRegister(text)
    },

    resendCode: async () => {
      if (now().busy || now().countdown > 0 || !phone) return
      await exchange(() =>
        send(
          () => say(`新的验证码已发到 ${maskedPhone(phone)}，请以最新一条短信为准。`),
          (reason) => `暂时没发出去：${reason}。`,
        ),
      )
    },

    changePhone: () => {
      phone = ''
      countDown(0)
      change({ text: '', step: 'phone', mode: 'keyboard' })
      say(fixedLine('好，重新输入手机号，我再给你发验证码。'))
    },

    press: async () => {
      if (now().busy) return
      const typeInstead = (text: string) => {
        say(text)
        change({ mode: 'keyboard' })
      }
      try {
        const outcome = await effects.hold.press()
        if (outcome === 'denied') typeInstead(fixedLine('麦克风没授权，那就打字输吧。'))
        if (outcome === 'early') say(fixedLine('要一直按住再念号码，念完再松手。'))
      } catch {
        typeInstead(fixedLine('麦克风起不来，先打字输吧。'))
      }
    },

    release: async () => {
      const recorded = effects.hold.getSnapshot() === 'recording'
      const spoken = effects.hold.release()
      if (!recorded) return
      await exchange(async () => {
        try {
          const text = await spoken
          if (!open) return
          if (text) await gotPhone(text)
          else say(fixedLine('岚禾没听清，再念一遍？'))
        } catch (error) {
          say(`没听成（${errorText(error)}），再试一次，或者点键盘打字。`)
        }
      })
    },

    cut: () => {
      if (effects.hold.getSnapshot() !== 'recording') return void effects.hold.release()
      effects.hold.cancel()
      // Not spoken: a phone call may have come in.
      add(line('ai', '号码念到一半断了，没发出去。再念一遍？'))
    },

    close: () => {
      open = false
      clearTimeout(leaving)
      clearInterval(ticking)
      effects.hold.cancel()
    },
  }
}
