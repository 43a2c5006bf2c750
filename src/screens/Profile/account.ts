import { deleteAccount } from '@/api/account'
import { askAiConsent, setAiConsent } from '@/api/consent'
import { getHomePromo } from '@/api/promotions'
import { MAKER_SITE } from '@/constants/company'
import { ToldError } from '@/lib/errorText'
import { fieldsOf, numberOf, textOf } from '@/lib/shape'
import { dialogs } from '@/platform/dialogs'
import { links } from '@/platform/links'
import { auth, identityNow, type User } from '@/services/account/auth'
import { markedForDeletion, markForDeletion, unmarkForDeletion } from '@/services/account/deletionMark'
import { deletedAccounts, type Identity, identityOf } from '@/services/account/identity'
import { attempt, confirmed, tell } from '@/services/asking'
import { cart } from '@/services/ordering/cart'
import { orderWatch } from '@/services/ordering/orderWatch'
import { APP_DOWNLOAD_URL, shareInvite } from '@/services/share'

// What the page's rows do beyond the page itself. None of it rejects.

const STAFF_PAGES = [
  { text: '员工打卡', path: '/staff' },
  { text: '股东账本', path: '/ledger' },
]

export async function invite({ phone_full: phone }: User): Promise<void> {
  if (!phone) return tell('稍等', '登录信息还没同步完整，重新进一下「我的」再邀请')
  const link = `${APP_DOWNLOAD_URL}?src=invite&ref=${phone}`
  const usual = [
    '我在用岚禾App，下载注册就是会员，全场7折。',
    `下载：${link}`,
    `注册时「推荐人手机号」填我的：${phone}`,
  ]
  // Not read with `offersOf`, which gives null while no offer is on: these words are needed even then.
  const { title, url, text } = fieldsOf((await getHomePromo().catch(() => null))?.share)
  await shareInvite({
    title: textOf(title) || '邀请好友来岚禾',
    url: textOf(url) || link,
    text: textOf(text) || usual.join('\n'),
  }).catch(() => {})
}

export async function changeAiConsent(consented: boolean): Promise<void> {
  if (!consented) return askAiConsent()
  const warning = '撤回后豆卷不再把你说的话交给火山引擎豆包处理，豆卷就不能聊天和语音点餐了，菜单点餐照常。'
  if (!(await confirmed('撤回 AI 数据共享', warning, '撤回'))) return
  await attempt('没改成', () => setAiConsent(false))
}

export async function openInnerGate(): Promise<void> {
  const pressed = await dialogs.show({
    title: '岚禾内部通道',
    message: '员工和股东专用，需内部账号登录',
    buttons: [...STAFF_PAGES, { text: '取消', style: 'cancel' }],
  })
  const page = STAFF_PAGES[pressed]
  if (page) await links.open(MAKER_SITE + page.path).catch(() => {})
}

export const confirmLogout = () => attempt('退出失败', () => auth.logout())

async function deleteOnServer(identity: Identity) {
  const askedBefore = (await markedForDeletion()) === identity
  await markForDeletion(identity)
  try {
    await deleteAccount()
  } catch (error) {
    const status = numberOf(fieldsOf(error).status)
    // The earlier request went through, and took the sign-in with it; only its reply was lost.
    if (status === 401 && askedBefore) return
    // No reply, or a gateway's, leaves it open whether the account is gone.
    if (status && status < 500 && !askedBefore) await unmarkForDeletion(identity)
    throw error
  }
}

/** The server first: when it refuses, nothing on the phone is touched. */
async function deleteEverywhere(user: User) {
  const identity = identityOf(user)
  // A second try, after the phone failed: the server knows the account no more.
  if (!deletedAccounts.has(identity)) await deleteOnServer(identity)
  // A sign-out during the wait has seen to the phone; the basket is somebody else's by now.
  if (identityNow() !== identity) return
  cart.replace([])
  cart.setDeliveryInfo(null)
  orderWatch.dismiss()
  await auth.logout(true).catch(() => {
    throw new ToldError('账号已注销，但这台手机里的数据没删干净，请再点一次「账号注销」。')
  })
}

export async function confirmDelete(user: User): Promise<void> {
  const warning =
    '确认后将立即注销，删除你的账号资料、积分与会员权益，且不可恢复；交易记录按法律要求去标识化保存。确定注销？'
  if (!(await confirmed('永久注销账号', warning, '确定注销'))) return
  if (await attempt('注销失败', () => deleteEverywhere(user))) {
    tell('注销完成', '账号和本机账号数据已删除。欢迎以后再来岚禾。')
  }
}
