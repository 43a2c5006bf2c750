/*
 * Shows the profile of an AI commenter and the posts it has commented on. The outer component
 * takes the key from the route and hands it to `AgentPage`, which loads the profile once it is
 * mounted. Until a profile is there, `NoWriter` fills the screen, both while waiting and after a
 * failure.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useEffect, useState } from 'react'
import { StyleSheet, Text } from 'react-native'
import type { AgentProfile } from '@/api/writing'
import { Avatar } from '@/components/basic/Avatar'
import { PostsPage } from '@/components/writing/PostsPage'
import { NoWriter, WriterHead } from '@/components/writing/WriterHead'
import { food } from '@/constants/foodStyles'
import { PAPER } from '@/constants/reading'
import { colors } from '@/constants/theme'
import { errorText } from '@/lib/errorText'
import { textOf } from '@/lib/shape'
import type { RouteParams } from '@/services/navigation'
import { loadAgent } from '@/services/writing/writerPages'

/** Another commenter is another page: nothing of the one before stays or arrives late. */
export function WritingAgentScreen({ route }: NativeStackScreenProps<RouteParams, 'WritingAgent'>) {
  const key = textOf(route.params?.key)
  // The key is used twice: `agentKey` says what to load, while React's `key` forces a new mount
  // when it changes. Without the latter, the old profile would stay on screen until the new one
  // had loaded.
  return <AgentPage key={key} agentKey={key} />
}

function AgentPage({ agentKey }: { agentKey: string }) {
  const [agent, setAgent] = useState<AgentProfile | null>(null)
  const [error, setError] = useState('')

  // Success and failure are two arguments of one `then`, so a failed load ends as text in `error`
  // and not as an unhandled rejection.
  useEffect(() => {
    loadAgent(agentKey).then(setAgent, (failure) => setError(errorText(failure)))
  }, [agentKey])

  // An empty `error` here means that the load is still running.
  if (!agent) return <NoWriter error={error} />
  // `interests` may be missing from the answer, and `join` needs a list. The avatar may be missing
  // too; its initial then comes from the name.
  const { name, label, avatar, interests = [] } = agent
  return (
    <PostsPage heading="他评过的" posts={agent.commented_posts} empty="还没开口。">
      <WriterHead
        avatar={<Avatar ai size={56} initial={avatar?.initial || name} seed={avatar?.seed} />}
        name={name}
        mark={label ? <Text style={styles.label}>{label}</Text> : null}
      >
        <Text style={styles.bio}>{agent.bio}</Text>
        <Text style={styles.interests}>{`聊得来：${interests.join(' · ')}`}</Text>
      </WriterHead>
      <Text style={styles.notice}>{agent.ai_notice}</Text>
    </PostsPage>
  )
}

const styles = StyleSheet.create({
  label: {
    overflow: 'hidden',
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: 10,
    backgroundColor: PAPER.deep,
    color: food.goldInk,
    fontSize: 11,
    fontWeight: '700',
  },
  bio: { color: PAPER.ink, fontSize: 14, lineHeight: 22 },
  interests: { color: PAPER.inkSoft, fontSize: 13, lineHeight: 20 },
  notice: { paddingHorizontal: 4, color: colors.muted, fontSize: 12, lineHeight: 18 },
})
