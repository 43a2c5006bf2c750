import { expect, test, vi } from 'vitest'
import { CONSENT_GIVEN } from '@/companion/coach/consentTalk'
import { links } from '@/platform/links'
import { companionOf } from '../../../server/companion/turns'
import { menu } from '../../../server/seed/menu'
import { openChat } from './chat/chat.testing'

// The stand-in's words against the phone's own gate, tools and binding: each claim is released by its
// receipt, and nothing else that it says is held back.

/** What is said, and what the phone tells after the work; nothing where there is no claim. */
type Story = [said: string, followUp?: string | RegExp][]

const STORIES: Record<string, Story> = {
  'alarms': [
    ['明早七点轻一点叫我', '闹钟定好了。每天 07:00 叫你。'],
    ['晚上十二点提醒我睡觉', '每天 00:00 提醒你睡觉。'],
    ['十一点提醒我睡觉，六点半叫我', '原来每天 07:00 的换掉了。闹钟定好了。每天 06:30 叫你。每天 23:00 提醒你睡觉。'],
    ['我定了几点的闹钟'],
    ['刚才办成了吗'],
    ['别提醒我睡觉了', '睡前提醒关掉了。'],
    ['今晚不用提醒我睡觉', '睡前提醒关掉了。每天的睡前提醒会一直关着，要提醒再跟我定一次。'],
    ['取消闹钟', '闹钟关掉了。'],
    ['闹钟全部取消', '闹钟和睡前提醒都关掉了。'],
    ['定个闹钟'],
    ['八点', '闹钟定好了。每天 08:00 叫你。'],
  ],
  'notes': [
    ['提醒我明天八点吃药', '记下了。明天 08:00 提醒你。'],
    ['记一下给妈妈打电话', '记下了。'],
    ['爸爸的生日是六月八号', '记下了。提前三天和一天提醒你。'],
    ['你记了什么'],
    ['把吃药删了', '删掉了。'],
    ['把爸爸的生日删了', '删掉了。'],
    ['把遛狗的提醒删了'],
  ],
  'other apps': [
    ['给13800138000发短信说我晚点到', '短信填好了，发给138****8000，你看一眼点发送。'],
    ['打电话给10086', '拨号界面开好了，打给10086，点一下就通。'],
    ['给妈妈打电话'],
    ['在京东搜保温杯', '京东搜好了：保温杯，你挑好自己下单。'],
    ['导航去人民公园', '地图打开了，去人民公园，照着走。'],
    ['打开微信', '微信打开了。'],
  ],
  'the coach': [
    ['我体重多少'],
    [CONSENT_GIVEN],
    ['我称好体重了'],
    ['我今天130斤', '体重记下了。'],
    ['我体重多少'],
    ['我想减肥', /^先问清楚一句/],
    ['今天练什么', /^先问清楚一句/],
    ['我今年二十五', '目标定好了：减脂。'],
    ['我想练出薄肌', '目标定好了：练出薄肌。'],
    ['我吃了一碗面', '这顿饭记上了。'],
    ['不对，我只吃了半碗米饭', '这顿饭记上了。'],
    ['我吃了螺蛳粉'],
    ['今天吃了多少'],
    ['今天练什么', '今天的练法排好了。'],
    ['腿有点酸，练轻点', '今天的练法排好了。'],
    ['练完了', '练完记上了。'],
    ['记错了，今天没练', '练完的记录撤掉了。'],
    ['这周成绩单'],
    ['暂停陪练', '陪练先停下了。'],
    ['今天练什么'],
    ['腿有点酸，练轻点'],
    ['恢复陪练', '陪练恢复了。'],
  ],
  'weather and manners': [
    ['今天天气怎么样'],
    ['北京', '城市记下了。'],
    ['明天会下雨吗'],
    ['叫我老板', '记住了，以后就叫你老板。'],
    ['话说短一点'],
    ['多说两句'],
    ['你现在是什么样'],
  ],
  'the restaurant, and talk':
    `你会什么 有什么好吃的 来两份手把肉，不要放辣 篮子里有什么 买单 确认下单 做好了提醒我 来份薯条 清空
    预约早点 明早八点送两个馅饼 我的预约 取消预约 有红包吗 红包什么时候过期 帮我领红包 有红包吗 我有多少积分 外卖 打包 次日达 店里吃
    送到幸福路8号 外卖到家，送到：幸福路8号。今天外卖能点啥？ 会员卡在哪 店在哪 哄我睡 我想写封信 上网查查 你是谁 谢谢 好累 晚安 再见 你好 几点开门 量子力学
    给我菜单 我想吃面 我想吃饺子 多少钱 有什么素菜 我不吃羊肉 哪些菜不辣 有什么喝的 不要放辣 地址发我一下 换个颜色 改回来 能开发票吗 Hello Help
    讲个笑话 今天几号 你几岁呀 你会唱歌吗 今天真开心 汤凉了`
      .split(/\s+/)
      .map((said) => [said]),
  'every dish': menu.map(({ name }) => [`${name.replace(/（.*）/, '')}多少钱`]),
}

test.each(Object.entries(STORIES))(
  '%s',
  async (_name, story) => {
    const app = await openChat()
    const companion = companionOf(app.server.world)
    companion.pace = 0
    vi.spyOn(links, 'open').mockResolvedValue()

    for (const [said, followUp] of story) {
      app.chat.newChat()
      companion.turns.clear()
      await app.send(said)
      const [turn] = await Promise.all(companion.turns.values())
      const plain = turn?.answer.lines.filter(({ pending, filler }) => !pending && !filler).map(({ text }) => text)
      const told = followUp instanceof RegExp ? expect.stringMatching(followUp) : followUp
      const shown = app.lines().map((line) => line.replace(/^我(翻翻今天的菜单|上网查查)。/, ''))
      expect.soft(shown).toEqual([`>${said}`, plain?.join(''), ...(told ? [told] : [])])
    }
  },
  30_000,
)
