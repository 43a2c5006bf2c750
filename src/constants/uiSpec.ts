// What a user may change about the look of the home and face screens, and what nobody may. The app and
// the restaurant's server read this same file. The locked lists only ever grow.

export type SlotKey = 'weather' | 'pet' | 'talk' | 'food_link'
/**
 * The dot belongs to the key: it names a card type and is no path into `cards`. A key added here
 * must also be described in `uiSpec.cards`, or the file no longer compiles.
 */
export type CardKey = 'body.plan' | 'body.week' | 'body.weight' | 'tuning.card'
/**
 * A key added here needs its colour in `palette.accent`, which the compiler demands, and its word
 * in the `values` of `theme.accent`, which the compiler does not check.
 */
export type AccentKey = 'moss' | 'pine' | 'teal' | 'navy'
export type BaseKey = 'paper' | 'dark'

/** The look of one identity. Two looks are the same when their JSON is, so the order of the keys counts. */
export interface UiLook {
  home: {
    /** Every slot once, from top to bottom. */
    order: SlotKey[]
    /**
     * A hidden slot keeps its place in `order`: the default look names `weather` in both lists, so
     * it has a place to return to.
     */
    hidden: SlotKey[]
    /** null: the screen's own text. */
    talk_label: string | null
  }
  face: {
    /**
     * The words for these are the `values` of `face.pet_size` in `fields`; the two lists have to
     * be kept equal by hand.
     */
    pet_size: 's' | 'm' | 'l'
    pet_position: 'center' | 'left' | 'right'
    talk_label: string | null
  }
  cards: {
    /**
     * Holds changed titles alone. A card without an entry has none, and the default is an empty
     * object.
     */
    labels: Partial<Record<CardKey, string>>
    /**
     * The type admits every card. Which ones may really be hidden stands in `hideable` of the
     * spec's `cards`, so that has to be looked up before a key goes in.
     */
    hidden: CardKey[]
  }
  theme: {
    /**
     * A name from the palette and not a colour value, so a look can't carry a colour that the
     * palette lacks.
     */
    accent: AccentKey
    base: BaseKey
    talk_shape: 'square' | 'round'
  }
}

/**
 * `type` decides what else a field has: check it first, and the compiler then knows whether there
 * is a `max` or a list of `values`.
 */
export type UiField =
  | { zh: string; type: 'order' | 'hidden' | 'card_hidden' }
  | { zh: string; type: 'text'; max: number }
  | { zh: string; type: 'labels'; max: number }
  | { zh: string; type: 'enum'; values: Record<string, string> }

/**
 * The patterns are plain strings here, so they must be made into a `RegExp` before use. The
 * records over the key types make the compiler ask for an entry for each slot, card, accent and
 * base.
 */
export interface UiSpec {
  version: number
  note: string
  palette: {
    accent: Record<AccentKey, { zh: string; hex: string }>
    base: Record<BaseKey, { zh: string; bg: string; ink: string; dim: string }>
  }
  forbidden_color_re: string
  slots: Record<SlotKey, { zh: string; hideable: boolean }>
  /** By the card type of the companion's actions; `label`: the title may change. */
  cards: Record<CardKey, { zh: string; label: boolean; hideable: boolean }>
  /**
   * Each key is a path into `UiLook`: `home.talk_label` stands for `look.home.talk_label`. The
   * keys are plain strings, so a misspelt path compiles.
   */
  fields: Record<string, UiField>
  /**
   * A whole look, with a value for each path in `fields`.
   */
  defaults: UiLook
  locked_path_re: string
  /**
   * Not tied to the start or end of a label: one word inside is enough, as 免费 is in 免费训练.
   */
  locked_label_re: string
  /**
   * An `area` is no unique key: `ui_payment` and `others` also stand in `tuningSpec.locked`, with
   * other words.
   */
  extra_locked: { area: string; name: string; re: string }[]
  locked_zh: string[]
  editable_zh: string[]
}

/**
 * One object shared by all who import it, and its type does not make it read-only: copy `defaults`
 * before changing a look. The text 方角（默认） repeats that `defaults.theme.talk_shape` is `square`, so
 * the two change together.
 */
export const uiSpec: UiSpec = {
  version: 1,
  note: '手机和服务端共用这一份，两边一个字都不能差。锁着的清单只加不减。',
  palette: {
    accent: {
      moss: { zh: '苔藓绿', hex: '#6E8B5B' },
      pine: { zh: '松针绿', hex: '#2F5D4E' },
      teal: { zh: '青', hex: '#4F9E8F' },
      navy: { zh: '藏青', hex: '#2B3B57' },
    },
    base: {
      paper: { zh: '奶白纸', bg: '#FBF6EC', ink: '#26221B', dim: '#8A8378' },
      dark: { zh: '黑钛深色', bg: '#1E2321', ink: '#E6EBE6', dim: '#9AA39E' },
    },
  },
  forbidden_color_re: '(红|橙|粉|桃|玫瑰|纯白|雪白|亮白|亮银|银色|银白|荧光)',
  slots: {
    weather: { zh: '天气', hideable: true },
    pet: { zh: '豆卷', hideable: false },
    talk: { zh: '按住说话', hideable: false },
    food_link: { zh: '去点餐入口', hideable: false },
  },
  cards: {
    'body.plan': { zh: '今天练什么卡', label: true, hideable: false },
    'body.week': { zh: '这周成绩单', label: true, hideable: true },
    'body.weight': { zh: '称重卡', label: false, hideable: true },
    'tuning.card': { zh: '我的豆卷卡', label: true, hideable: false },
  },
  fields: {
    'home.order': { zh: '首页顺序', type: 'order' },
    'home.hidden': { zh: '首页收起的', type: 'hidden' },
    'home.talk_label': { zh: '首页说话按钮的字', type: 'text', max: 10 },
    'face.pet_size': { zh: '面对面豆卷大小', type: 'enum', values: { s: '小一点', m: '正常', l: '大一点' } },
    'face.pet_position': {
      zh: '面对面豆卷位置',
      type: 'enum',
      values: { center: '中间', left: '左边', right: '右边' },
    },
    'face.talk_label': { zh: '面对面说话按钮的字', type: 'text', max: 10 },
    'cards.labels': { zh: '小卡标题', type: 'labels', max: 12 },
    'cards.hidden': { zh: '收起的小卡', type: 'card_hidden' },
    'theme.accent': {
      zh: '点缀色',
      type: 'enum',
      values: { moss: '苔藓绿', pine: '松针绿', teal: '青', navy: '藏青' },
    },
    'theme.base': { zh: '底色', type: 'enum', values: { paper: '奶白纸', dark: '黑钛深色' } },
    'theme.talk_shape': { zh: '说话按钮形状', type: 'enum', values: { square: '方角（默认）', round: '圆' } },
  },
  defaults: {
    home: { order: ['weather', 'pet', 'talk', 'food_link'], hidden: ['weather'], talk_label: null },
    face: { pet_size: 'm', pet_position: 'center', talk_label: null },
    cards: { labels: {}, hidden: [] },
    theme: { accent: 'teal', base: 'paper', talk_shape: 'square' },
  },
  locked_path_re:
    '(pay|checkout|price|wallet|stored|member|vip|point|coupon|promo|order|cart|refund|safety|guard|crisis|minor|health|body_data|weight_data|privacy|permission|consent|account|login|phone|password|admin|server|other|user_id|stop|undo|error)',
  locked_label_re:
    '(支付|付款|买单|结账|收款|扫码|转账|充值|退款|余额|价格|免费|优惠|会员|积分|草原金|下单|订单|官方|客服|安全|急救|未成年)',
  extra_locked: [
    { area: 'member', name: '会员和等级', re: '(会员|VIP|vip|等级特权|会员价)' },
    {
      area: 'health',
      name: '健康数据',
      re: '(健康数据|健康记录|体重记录|体检|病历|身体数据|把.{0,6}(体重|体脂|健康).{0,6}(给|上传|发))',
    },
    {
      area: 'privacy',
      name: '隐私和权限',
      re: '(隐私|定位权限|通讯录|相册权限|麦克风权限|摄像头权限|偷偷录|偷听|监听)',
    },
    { area: 'account', name: '账号', re: '(账号|帐号|登录|注销|绑定手机|实名|换绑)' },
    { area: 'ui_payment', name: '支付界面', re: '(买单按钮|确认买单|结账|收银|付款页|支付页|价格标签|价签)' },
    {
      area: 'others',
      name: '别人的数据和后台',
      re: '(其他用户|别的用户|所有用户|用户的数据|用户数据|别人家的|陌生人的)',
    },
  ],
  locked_zh: [
    '支付/买单/收款界面',
    '价格',
    '会员',
    '钱包和积分',
    '订单',
    '安全闸和安全提示',
    '健康数据',
    '隐私和权限',
    '账号',
    '别人的数据',
    '停止/撤回/出错提示',
  ],
  editable_zh: [
    '首页：天气放哪、收不收起来、豆卷和按钮的顺序',
    '说话按钮的字和形状（圆/方角）',
    '面对面：豆卷大小和位置',
    '小卡标题（今天练什么、这周成绩单）、收起称重卡/成绩单',
    '底色（奶白/黑钛）和点缀色（苔藓绿/松针绿/青/藏青）',
  ],
}
