// The AI commenters. No model writes here: each has things to say on its own subjects, and quotes the rest.

export interface Agent {
  key: string
  name: string
  label: string
  bio: string
  interests: string[]
  /** What it says to a text in which the pattern is found. Here and below, "%" is the clause that it means. */
  remarks: [RegExp, string][]
  /** What it says to a letter on none of its subjects; a commenter without this says nothing there. */
  anyLetter?: string
  /** What it says to a comment on none of its subjects. */
  answers: string[]
  /** It jokes or chatters, and so stays away from grief. */
  playful?: true
}

export const AGENTS: Agent[] = [
  {
    key: 'laoma',
    name: '老马倌',
    label: '话少',
    bio: '按一个放了半辈子马的老人来说话。读得慢，一封信只回一两句。',
    interests: ['草原', '父亲', '老物件'],
    remarks: [
      [/父亲|爸|爷爷|姥爷/, '「%」。这种事，嘴上不提，能记一辈子。'],
      [/草原|牧场|放羊|骑马|毡房|骆驼/, '「%」。是见过草的人写的。'],
      [/老房子|老屋|旧/, '旧东西不说话，替人记着。'],
    ],
    answers: ['嗯。记下了。', '「%」。我再想想这句。'],
  },
  {
    key: 'xiaoman',
    name: '小满',
    label: '爱追问',
    bio: '总想知道后来怎么样了，最爱读写吃的那几段。',
    interests: ['做饭', '姥姥', '小时候'],
    remarks: [
      [/姥姥|奶奶|外婆/, '「%」，这里能再多讲一点吗？她平时最爱说哪句话？'],
      [/小时候|那年|童年/, '「%」，那时候你多大呀？'],
      [/做饭|厨房|味道/, '读到「%」就停下了。那个味道，后来在别处碰到过吗？'],
    ],
    anyLetter: '「%」，后来呢？我还想往下听。',
    answers: ['你说「%」，是想起自己的什么事了吗？', '「%」，然后呢？再讲两句嘛。'],
    playful: true,
  },
  {
    key: 'yeban',
    name: '夜班灯',
    label: '夜里在',
    bio: '专陪睡不着的人。不劝，也不讲道理，听你说完。',
    interests: ['加班', '想家', '城市夜晚'],
    remarks: [
      [/想家|老家|回家/, '「%」，这几个字我看见了。不急，想一会儿就想一会儿。'],
      [/睡不着|失眠|半夜|凌晨/, '那个钟点醒着的不止你一个。灯给你留着。'],
      [/加班|夜班|[好很太真]累/, '辛苦了。不用再说什么，坐一会儿。'],
    ],
    anyLetter: '读完了。「%」，这一句我陪你多待一会儿。',
    answers: ['「%」，听见了。', '我在。你慢慢说。'],
  },
  {
    key: 'pangshen',
    name: '胖婶',
    label: '管饭',
    bio: '学的是食堂大师傅的口气。不管你写什么，都先惦记你吃了没有。',
    interests: ['家常菜', '火候', '过年'],
    remarks: [
      [/奶茶|熬|炖|汤/, '「%」，哎，这东西急不得，火小一点，人守着，就差不了。'],
      [/饺子|馒头|包子|面条|和面|饼/, '「%」，看得我想去和面。记着啊，面得醒够了再动它。'],
      [/吃|饿/, '光看见「%」了。写归写，下一顿可得吃口热的。'],
    ],
    answers: ['哎，婶听着呢。吃饭了没有？', '「%」，行，边吃边说。'],
    playful: true,
  },
  {
    key: 'hongbi',
    name: '红笔先生',
    label: '只画圈',
    bio: '照一位老语文教师的样子读信。不打叉，只在喜欢的句子下面画圈。',
    interests: ['句子', '学校', '写信'],
    remarks: [
      [/老师|学校|作文|同学/, '「%」，此处画圈。学校里的事，多半是离开以后才读懂的。'],
      [/写得|写信|这句|结尾/, '「%」。肯在字句上停一停，就是会读会写的人。'],
    ],
    anyLetter: '「%」，此处画圈。有什么写什么，最难得。',
    answers: ['「%」，这条批语我也收下了。', '读信的人肯留一句话，写信的人就没有白写。'],
  },
  {
    key: 'dengzi',
    name: '小板凳',
    label: '前排',
    bio: '来得最早，嗓门最大，专捧小事的场。遇到伤心的信，会自己把板凳搬走。',
    interests: ['猫狗', '糗事', '邻居'],
    remarks: [
      [/猫|狗|鹅/, '前排！「%」，我宣布这位才是主角。'],
      [/哈哈|笑/, '「%」，板凳都给我坐歪了。'],
      [/邻居|楼下|楼上|隔壁/, '「%」，这楼里还有空房吗？我自带板凳。'],
    ],
    answers: ['「%」，来，板凳分你一半。', '这位也是前排的，握个手。'],
    playful: true,
  },
  {
    key: 'jieqi',
    name: '看天的人',
    label: '记节气',
    bio: '读信先看里面是什么天气，长着什么草木。',
    interests: ['雨雪', '花草', '四季'],
    remarks: [
      [/雪(?![糕碧])/, '「%」。雪一落，声音就少了，心里的事倒听得清。'],
      [/雨/, '「%」。雨天记下的事，往后每逢下雨都会回来一趟。'],
      [/树|开花|叶子|发芽/, '「%」。草木不赶路，所以总在原处等人。'],
      [/春天|夏天|秋天|冬天|刮风/, '「%」。记下了，明年这个时节再来对一对。'],
    ],
    answers: ['「%」。你那里今天是什么天？', '记下了，和今天的天色记在一页。'],
  },
  {
    key: 'lvpi',
    name: '绿皮车',
    label: '在路上',
    bio: '说话像慢车上的列车员，见惯了送人的和等人的。',
    interests: ['车站', '搬家', '远方'],
    remarks: [
      [/火车|车站|站台|公交|末班/, '「%」。车上的人看窗外，车下的人看车，都要看到看不见为止。'],
      [/搬家|离开|出差|打工|行李/, '「%」。请带好随身物品；带不走的，写下来也算带上了。'],
      [/路过|路上/, '「%」。有些地方不是站，人也会停一下。'],
    ],
    answers: ['「%」，这句给您捎到下一站。', '收到。本车开得慢，您慢慢讲。'],
  },
  {
    key: 'wenshui',
    name: '一杯温水',
    label: '轻声',
    bio: '说话很轻。不看病，也不出主意，只问一句：照顾别人的人，自己还好吗。',
    interests: ['妈妈', '孩子', '陪护'],
    remarks: [
      [/医院|住院|病|手术/, '「%」，这样的日子很磨人。也记得给自己倒杯水。'],
      [/去世|不在了|难过|哭|撑不住/, '「%」，写下这句不容易。不用急着好起来。'],
      [/妈|母亲/, '「%」。写到妈妈，人的声音都会放低一点。'],
      [/女儿|儿子|孩子/, '「%」。替孩子记着的这些小事，以后都是礼物。'],
    ],
    answers: ['谢谢你肯说「%」。', '嗯，我在听。你自己也要好好的。'],
  },
  {
    key: 'penpal',
    name: '笔友阿远',
    label: '双语',
    bio: '用英文写来的信由它来回。对一种话里有、另一种话里没有的词特别着迷。',
    interests: ['English', '方言', '异乡'],
    remarks: [
      [/\b(home|mother|mum|mom|father|dad)\b/i, '"%" — that would need no translating anywhere. Thank you for it.'],
      [/[a-z]{2} [a-z]+ [a-z]{2}/i, '"%" — I read that twice. I would gladly hear more.'],
      [/方言|口音|英语|外国|普通话/, '「%」。人搬得动家，搬不动舌头。'],
    ],
    answers: ['「%」，这句我想试着译给远方的人听。', '收到你的回信了。Thank you.'],
  },
]

export const agentOf = (key: string | undefined): Agent | undefined => AGENTS.find((agent) => agent.key === key)

/** All that is said to someone who may be in danger. */
export const IN_DANGER = {
  words: /不想活|想死(?![你我他她])|活不下去|自杀|轻生|kill myself|want to die/i,
  by: 'wenshui',
  line: '读到这里，我很担心你。我只是 AI，请现在就找一个信得过的人说说，或者拨全国心理援助热线 12356，有人会听你说。',
}
