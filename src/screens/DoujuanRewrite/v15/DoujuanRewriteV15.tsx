import { type NavigationProp, useNavigation } from '@react-navigation/native'
import type { TuningCard } from '@/api/tuning'
import { presentTuner } from '@/companion/persona/tuner'
import { WorkButton } from '@/components/talk/WorkButton'
import { useStore } from '@/lib/store'
import { reduceMotion } from '@/platform/reduceMotion'
import type { RouteParams } from '@/services/navigation'
import { CardView } from '../parts/Panels'
import { useFlow } from '../parts/useFlow'
import { WriteView } from '../parts/WriteView'
import { createRewriteFlow, startLabel } from './rewriteFlow'
import { WorkView } from './WorkView'

const LEAD =
  '说一段话，行为和界面一起改：怎么叫你、口头禅、早上怎么叫、睡前干啥、看到你说什么就做什么；首页天气放哪、按钮字和形状、我的大小位置、小卡标题、底色。钱、支付、会员、安全、健康数据、隐私、账号是锁着的。'

const EXAMPLES = [
  '首页把天气放最上面，按钮改成圆的，早上叫我时放草原的声音',
  '以后叫我阿墨，睡前讲个小故事',
  '把豆卷放大一点放中间，背景换成黑钛深色',
  '把今天计划的小卡叫「今天练啥」，称重卡先藏起来',
]

/** One paragraph changes the companion's habits and the look of the app together. */
export function DoujuanRewriteV15({ firstCard }: { firstCard?: TuningCard | null }) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const flow = useFlow(() => createRewriteFlow({ tuner: presentTuner, reduceMotion: reduceMotion.current }, firstCard))
  const state = useStore(flow)
  if (state.phase !== 'write') return <WorkView flow={flow} state={state} />

  const creator = state.card?.payload?.creator_no
  return (
    <WriteView
      heading="改我的豆卷"
      aside={startLabel(state.card) + (creator === undefined ? '' : `  · 创造者 #${creator}`)}
      lead={LEAD}
      placeholder="比如：首页把天气放最上面，按钮改成圆的…"
      examples={EXAMPLES}
      icon="console"
      care={state.care}
      draft={state.draft}
      onRun={flow.run}
    >
      <WorkButton kind="text" label="我的豆卷版本史 · 徽章" onPress={() => navigation.navigate('DoujuanVersions')} />
      <CardView card={state.card} withLook />
    </WriteView>
  )
}
