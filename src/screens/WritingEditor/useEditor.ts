import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { petText } from '@/companion/mascot/activity'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { appStates } from '@/platform/appStates'
import { dialogs } from '@/platform/dialogs'
import { documents } from '@/platform/documents'
import { files } from '@/platform/files'
import { pictures } from '@/platform/pictures'
import { useAuth } from '@/services/account/auth'
import { createMicQueue } from '@/services/listening/micQueue'
import { type RouteParams, replaceScreen } from '@/services/navigation'
import { sayLine } from '@/services/speaking/sayLine'
import { speech } from '@/services/speaking/speech'
import { outbox } from '@/services/writing/outbox/outbox'
import { createEditor, type Editor } from './editor/editor'

const MIC_REASON = '口述文章时，豆卷要用麦克风听你说。'
const VOICE = 'editor'

/** This screen's editor, on the real phone, told of the user, the route and whether anyone is looking. */
export function useEditor(): Editor {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const { params } = useRoute<RouteProp<RouteParams, 'WritingEditor'>>()
  const user = useAuth((state) => state.user)
  const shown = useScreenShown()

  const [editor] = useState(() =>
    createEditor(
      {
        outbox,
        documents,
        pictures,
        files,
        mic: createMicQueue(MIC_REASON),
        ask: dialogs.show,
        say: (line) => void sayLine(petText(line), { owner: VOICE }),
        hush: () => speech.stop(VOICE),
        signIn: () => navigation.navigate('Register'),
        toAvatarMaker: (nickname, nextParams) =>
          replaceScreen(navigation, 'WritingAvatar', { next: 'WritingEditor', nextParams, nickname }),
        toPublished: (fresh) => replaceScreen(navigation, 'WritingMe', { fresh, at: Date.now() }),
      },
      params,
    ),
  )

  useEffect(editor.open, [])
  useEffect(() => editor.follow(user, params), [editor, user, params])
  useEffect(() => {
    const look = () => editor.setActive(shown && appStates.current() === 'active')
    look()
    return appStates.onChange(look)
  }, [editor, shown])

  return editor
}
