// What this server "hears", by the place where it was said. Each list is a small story that makes sense in its order.

const OPENING_THOUGHTS = [
  '今天路过小时候住的那条街，卖馅饼的还在。',
  '想给十年前的自己写几句话。',
  '加班到十一点，楼下的灯还给我留着。',
]

/** By the app's names of its screens; `call` is a recording that came as a whole turn. */
export const SAMPLES = {
  Home: [
    '来一份羊肉焖面，不要放辣',
    '今天有什么好吃的？',
    '再来一杯咸奶茶',
    '买单',
    '你会什么？',
    '明早七点叫我起床',
    '两分钟后提醒我喝水',
    '北京明天天气怎么样？',
    '今天练什么？',
    '你记了什么？',
  ],
  call: [
    '来一份羊肉焖面，不要放辣',
    '还有什么好吃的？',
    '再来一杯咸奶茶',
    '篮子里有什么？',
    '北京明天天气怎么样？',
    '谢谢你，豆卷',
  ],
  Register: ['幺三八，零零幺三，八零零零'],
  Delivery: [
    '收货人巴图，电话13800138000，地址青岗区苇溪庄3号楼2单元501',
    '收货人其其格，电话13900139000，地址青岗区幸福路8号院1号楼302',
  ],
  DoujuanFace: [
    '你好呀，豆卷',
    '我饿了，推荐点吃的',
    '以后我说出门，你就提醒我带钥匙',
    '对',
    '出门',
    '跳个舞',
    '我吃了一碗面',
    '给我念一封信',
    '打开豆卷管家',
  ],
  DoujuanButler: [
    '明早七点叫我起床',
    '提醒我明天八点吃药',
    '妈妈的生日是五月三号',
    '今天天气怎么样？',
    '我在北京',
    '你记了什么？',
  ],
  // This screen has two talk bars, one for a city: the first sentence is too long for that, the second suits both.
  DoujuanMorning: ['我已经起来了，别再催我啦，这就去洗脸', '北京的天气'],
  DoujuanSkills: [
    '以后我说出门，你就告诉我天气、提醒我带钥匙',
    '以后我说开饭，你就打开菜单',
    '以后我说泡茶，你就五分钟后提醒我关火',
  ],
  DoujuanSlim: ['今天 65.5 公斤', '今天 130 斤'],
  WritingHome: ['帮我把心里话写成一篇', '我饿了，推荐点吃的', '给我念一封信', '明早7点叫我'],
  WritingSquare: OPENING_THOUGHTS,
  WritingMe: OPENING_THOUGHTS,
  WritingRead: ['读到最后一句，想起我妈了。', '写得真好，像坐在对面听你说。', '等你的下一篇。'],
  WritingEditor: [
    '妈，今天下班路过一家蒙餐馆，闻见奶茶的味道，我在门口站了好一会儿。',
    '小时候你总是天不亮就起来熬茶，我躲在被窝里，听勺子一下一下碰着锅沿。',
    '我在这边挺好的，就是自己怎么也熬不出那个味道。',
    '过年我早点回去。这回你坐着，我来熬，你在旁边教我。',
  ],
} satisfies Record<string, string[]>

export type Place = keyof typeof SAMPLES
