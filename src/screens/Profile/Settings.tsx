import { type NavigationProp, StackActions, useNavigation } from '@react-navigation/native'
import { useState, useSyncExternalStore } from 'react'
import { aiAllowed, subscribeAiConsent } from '@/api/consent'
import { HumanHelpSheet } from '@/components/talk/HumanHelpSheet'
import { useStore } from '@/lib/store'
import type { User } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { changeAiConsent, confirmDelete, confirmLogout, openInnerGate } from './account'
import { Companion } from './Companion'
import type { Profile } from './profile'
import { Row, Section } from './Rows'

/** The four sections of rows. */
export function Settings({ user, profile }: { user: User | null; profile: Profile }) {
  const { navigate, dispatch } = useNavigation<NavigationProp<RouteParams>>()
  const consented = useSyncExternalStore(subscribeAiConsent, aiAllowed)
  const bodyShared = useStore(profile, (state) => state.bodyShared)
  const [helpShown, setHelpShown] = useState(false)

  const toFirstScreen = () => dispatch(StackActions.popToTop())
  const page = (title: string, path: string) => () => navigate('Legal', { title, path })
  const list = (kind: string) => () => navigate('InfoList', { kind })

  return (
    <>
      <Section title="我的服务">
        <Row label="🍔 去点餐" onPress={toFirstScreen} />
        <Row label="🐫 回豆卷首页" onPress={toFirstScreen} />
        <Row label="🎮 玩游戏 · 苇溪庄街坊" onPress={page('苇溪庄街坊', '/j/prep?src=app')} />
        <Row label="🍔 zad" onPress={page('zad', '/g?src=app')} />
        {user && <Row label="我的主页（作品 · 草稿 · 收藏 · 赞过）" onPress={() => navigate('WritingMe')} />}
        <Row label="大家在写" onPress={() => navigate('WritingSquare')} />
        <Row label="找人工（微信 / 电话）" onPress={() => setHelpShown(true)} />
        <Row label="客服与投诉" onPress={page('客服与支持', '/support')} />
      </Section>

      <Companion profile={profile} signedIn={user !== null} />

      <Section title="协议与隐私">
        <Row label="用户协议" onPress={page('用户协议', '/terms')} />
        <Row label="隐私政策" onPress={page('隐私政策', '/privacy')} />
        <Row
          label={`AI 数据共享：${consented ? '已同意（点一下撤回）' : '未同意（点一下查看并同意）'}`}
          onPress={() => void changeAiConsent(consented)}
        />
        {bodyShared && (
          <Row label="身体数据共享：已同意（点一下撤回）" onPress={() => void profile.confirmBodyWithdrawal()} />
        )}
        <Row label="第三方 SDK 清单" onPress={list('sdk')} />
        <Row label="个人信息收集清单" onPress={list('data')} />
        <Row label="权限清单" onPress={list('perm')} />
        {user && <Row label="已拉黑用户" onPress={() => navigate('BlockedUsers')} />}
      </Section>

      <Section title="账号">
        {user && <Row label="头像和网名" onPress={() => navigate('WritingMine')} />}
        <Row label="关于岚禾" onPress={() => navigate('About')} onLongPress={openInnerGate} />
        {user && <Row label="账号注销" danger onPress={() => confirmDelete(user)} />}
        {user && <Row label="退出登录" onPress={confirmLogout} />}
      </Section>

      <HumanHelpSheet visible={helpShown} onClose={() => setHelpShown(false)} />
    </>
  )
}
