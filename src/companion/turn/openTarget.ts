import { CommonActions } from '@react-navigation/native'
import { goFace } from '@/services/navigation'
import type { Target } from './target'

export function openTarget(navigation: Parameters<typeof goFace>[0], { route, params }: Target): void {
  if (route === 'DoujuanFace') goFace(navigation, params)
  else navigation.dispatch(CommonActions.navigate(route, params))
}
