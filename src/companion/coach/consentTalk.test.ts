import { expect, test } from 'vitest'
import { CONSENT_GIVEN, CONSENT_REFUSED, consentIn } from './consentTalk'

test("the card's own words give and refuse the consent", () => {
  expect([CONSENT_GIVEN, CONSENT_REFUSED].map(consentIn)).toEqual([true, false])
})

test.each([
  '身体数据别上传',
  '身体数据只留在手机，谢谢',
  '我的体重只留在手机',
  '不同意把身体数据发给豆卷',
  '不想让你们知道我的体重',
  '把身体数据共享关了吧',
  '能别上传我的体重吗',
  '能不能别把我的体重发给服务器',
  '身体数据的授权作废',
  '体重别上云',
  '别跟别人说我的体重',
  '体重只有我能看',
  '怎么取消身体数据授权',
  '身体数据别发了吧',
  '体重别传服务器',
  '体重别放网上',
  '我的体重别上传今天太累了',
  '身体数据只留在手机里好吗',
  '之前同意的身体数据，现在不同意了',
  '体重只在手机记住，谢谢',
  '体重存手机里就好',
  '我后悔同意上传体重了',
  '体重谁都别告诉',
  '不许AI分析我的体重',
  '暂停共享体重',
  // The second clause names nothing, and so is about the first one's matter.
  '身体的数据我想收回来，别发了',
  '我的体重，只留在手机就好',
  '我体重60公斤，以后身体数据别上传',
])('%s withdraws it', (text) => expect(consentIn(text)).toBe(false))

test.each([
  // One sentence, or a note, is to stay on the phone.
  '只在手机记住：我体重60公斤',
  '只在手机记住我在减体重，别上传',
  '我在减体重，只在手机记住，别上传',
  '这句别上传：我体重60公斤',
  '我体重60公斤，别上传',
  '别把今天的体重发出去',
  // Questions, others' words, and things that are sent to the user.
  '身体数据会上传吗',
  '不上传体重也能用吗',
  '要不要上传身体数据',
  '不上传身体数据能不能用',
  '怎么不同步我的体重了',
  '我老公说身体数据别上传',
  '我老婆的体重别告诉别人',
  '我老婆不同意上传体重',
  '不上传体重会怎样',
  '不介意上传体重',
  '身体数据不用保密',
  '“身体数据别上传”是什么意思',
  '别给我发体重提醒了',
  '别给我发体重了',
  '别忘了上传我的体重',
  '体重是不是只留在手机里',
  '我体重超标要手术，我不同意',
  '体重涨了，朋友圈不发了',
  '体重秤不要送了，取消订单',
  '体重没降，给我来份沙拉',
  '体重超标了别让人家送奶茶了',
  '体重没同步不要紧',
  '同意把身体数据发给豆卷吧',
])('%s changes nothing', (text) => expect(consentIn(text)).toBeNull())
