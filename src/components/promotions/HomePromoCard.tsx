import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { errorText } from '@/lib/errorText'
import { useStore } from '@/lib/store'
import { appStates } from '@/platform/appStates'
import { dialogs } from '@/platform/dialogs'
import { GUEST, type Identity, identityOf, type Someone } from '@/services/account/identity'
import { createHomePromo, type Offers } from '@/services/promotions/homePromo'
import { shareInvite } from '@/services/share'
import { OffersSheet } from './OffersSheet'
import { PromoPill } from './PromoPill'

interface Props {
  user?: Someone
  /** The pill stands on a dark ground. */
  night?: boolean
  hidePill?: boolean
  /** Each new value but 0 asks for the sheet. */
  openAt?: number
  /** The sheet was asked for, and there is no promotion. */
  onEmpty?: () => void
  onLogin: () => void
  onOpenDelivery?: () => void
  onOpenReviews?: () => void
}

function useOffers(identity: Identity, shown: boolean) {
  const [promo] = useState(() => createHomePromo())
  useEffect(() => void promo.loadFor(identity), [promo, identity])
  useEffect(() => (shown ? promo.refresh() : undefined), [promo, shown])
  useEffect(() => appStates.onChange((now) => now === 'active' && promo.refresh()), [promo])
  const offers = useStore(promo, (state) => (state.owner === identity ? state.offers : null))
  return { offers, load: promo.load }
}

const share = (offers: Offers) =>
  shareInvite(offers.share).catch((error) =>
    dialogs.show({ title: '没转发出去', message: errorText(error, '再试一次') }),
  )

/** The restaurant's current offers: a pill, and the sheet that it opens. Nothing while there are none. */
export function HomePromoCard({ user, night = false, hidePill = false, openAt = 0, ...on }: Props) {
  const identity = identityOf(user)
  const shown = useScreenShown()
  const { offers, load } = useOffers(identity, shown)
  const [sheet, setSheet] = useState<'unseen' | 'open' | 'closed'>('unseen')
  const close = () => setSheet('closed')

  // A sheet that went with its promotion does not jump up again when the next one comes.
  if (!offers && sheet === 'open') close()

  const handledAt = useRef(openAt)
  const answerHost = useEffectEvent(() => (offers ? setSheet('open') : on.onEmpty?.()))
  useEffect(() => {
    if (!openAt || openAt === handledAt.current) return
    handledAt.current = openAt
    answerHost()
  }, [openAt])

  if (!offers) return null
  const closeAnd = (leave: () => void) => () => {
    close()
    leave()
  }
  const signedIn = identity !== GUEST
  return (
    <>
      {!hidePill && <PromoPill night={night} beckons={sheet === 'unseen'} onPress={() => setSheet('open')} />}
      <OffersSheet
        visible={sheet === 'open'}
        offers={offers}
        signedIn={signedIn}
        onClose={close}
        onCountdownDone={load}
        onInvite={offers.pin && !signedIn ? closeAnd(on.onLogin) : () => void share(offers)}
        onOpenDelivery={on.onOpenDelivery && closeAnd(on.onOpenDelivery)}
        onOpenReviews={on.onOpenReviews && closeAnd(on.onOpenReviews)}
      />
    </>
  )
}
