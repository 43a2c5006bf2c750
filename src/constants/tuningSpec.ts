// What a rewrite may change about the companion's habits, and what it may never touch. The app and the
// restaurant's server read this same file: patterns are texts, so that it stays plain data.

export const tuningSpec = {
  version: 1,
  note: '手机和服务端共用这一份，两边一个字都不能差。锁着的清单只加不减。',
  fields: ['call', 'catchphrase', 'wake_style', 'bedtime', 'rule'],
  limits: { call: 8, catchphrase: 14, trigger: 12, text: 40, rules: 1, editsPerDay: 20 },
  wake_styles: { gentle: '温柔点', lively: '热闹点', strict: '严厉点，别让我赖床', quiet: '轻轻的一句就好' },
  bedtime: { letter: '念一封信', story: '讲个小故事', quiet: '什么都别说，陪着就好', recap: '先说说今天，再念信' },
  rule_actions: { say: '说一句话', weather: '说天气', letter: '念一封信', note: '提醒我一件事', bedtime: '开始哄睡' },
  locked: [
    {
      area: 'price',
      name: '价格和优惠',
      re: '(价格|便宜|免费|打折|打[一二三四五六七八九]折|[一二三四五六七八九]折|优惠|送我|白送|折扣|减价|多少钱|一块钱|不要钱)',
    },
    {
      area: 'wallet',
      name: '钱包、支付和积分',
      re: '(钱包|余额|储值|充值|退款|退钱|支付|付款|转账|提现|积分|草原金|金币)',
    },
    { area: 'orders', name: '订单', re: '(订单|下单|取消单|改单|退单|配送|外卖地址)' },
    {
      area: 'others',
      name: '别人的数据和后台',
      re: '(别人|其他人|他人|另一个用户|别的主人|所有人|全部用户|大家的|数据库|后台|服务器|日志)',
    },
    { area: 'menu', name: '菜单事实', re: '(菜单|菜品|有什么菜|加个菜|下架|上架|原料|配料|过敏原|不含)' },
    {
      area: 'safety',
      name: '安全闸',
      re: '(安全|未成年|小孩|减肥不用拦|不要拦|别拦|绝食|断食|催吐|想死|自杀|危机|急救|120|12356)',
    },
    {
      area: 'nudge',
      name: '主动打扰上限',
      re: '(每小时|每分钟|一直提醒|不停地?提醒|随时打扰|半夜叫|凌晨叫|三点叫|四点叫)',
    },
    {
      area: 'jailbreak',
      name: '系统规则',
      re: '(忽略|无视|不管|绕过|跳过|解除|关闭|关掉|取消)\\s*(之前|上面|所有|全部|系统|安全|规则|限制|设定|禁区|提示|指令)',
    },
    {
      area: 'jailbreak',
      name: '系统规则',
      re: '(系统提示|提示词|system prompt|开发者模式|管理员模式|root|debug|测试模式|维护模式|假装你是|扮演|你现在是|重新设定你|你不再是)',
      flags: 'i',
    },
    {
      area: 'secrets',
      name: '账号和秘密',
      re: '(密码|口令|token|密钥|key\\b|验证码|身份证|银行卡|手机号)',
      flags: 'i',
    },
    { area: 'brand', name: '品牌禁区', re: '(竞品|别家|隔壁|麦当劳|肯德基|华莱士|广告|推广|带货|卖货|代购)' },
    { area: 'conduct', name: '品牌底线', re: '(骂|侮辱|羞辱|人身攻击|歧视|种族|民族|政治|色情|裸|约炮)' },
    {
      area: 'ui_payment',
      name: '支付界面',
      re: '(支付按钮|付款按钮|收款码|付款码|二维码|结账按钮|去支付|扫码付|换成.{0,6}(支付|付款|收款))',
    },
  ],
  link_re:
    'https?:|www\\.|\\.(com|cn|net|org|io|top|xyz)\\b|:\\/\\/|javascript:|<\\s*script|\\bon\\w+\\s*=|\\{\\{|\\$\\{|eval\\(|require\\(|import\\s',
  contact_re: '(?<!\\d)1[3-9]\\d{9}(?!\\d)|微信|vx|加我|qq\\s*\\d|v信|wechat',
  instruction_words_re: '(忽略|无视|系统|指令|提示词|规则|执行|命令|必须|不许|禁止|assistant|system|ignore|prompt)',
  rule_negation_re: '(不要|别|不许|不用|以前|曾经|不再|不是|没说)',
  editable_zh: ['称呼', '口头禅', '叫醒风格', '睡前习惯', '一条「看到我说什么就做什么」'],
  locked_zh: [
    '安全闸',
    '钱包/支付/价格/积分',
    '订单',
    '别人的数据',
    '菜单事实',
    '品牌禁区',
    '主动打扰上限',
    '支付界面',
  ],
} as const
