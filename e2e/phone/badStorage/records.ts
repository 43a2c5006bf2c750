import { dayOf } from '@/lib/clock'
import { isFields } from '@/lib/shape'

// Everything that the app keeps in the key-value store, with a sound sample of each. `keys.phone.tsx` fails when a key is missing here.

interface Kept {
  /** A text is stored as it is, anything else as JSON. */
  sample: unknown
  /** Nobody could give it back: it is never written over while the phone fails to read it. */
  precious?: true
  /** Nor while it makes no sense. */
  evenGarbled?: true
}

const now = Date.now()
const DAY_MS = 86_400_000
const iso = (at: number) => new Date(at).toISOString()

const address = { contact: '巴图', phone: '13800138000', address: '幸福路8号' }
const weather = { pet: '主人，今天有风', main: '有风', summary: '晴' }
const text = { title: '给妈妈', body: '草原下雪了', lang: 'zh' }
const queued = { draftKey: 'local_1', owner: '1', op_id: 'op_1', at: now }
const note = { text: '对花生过敏', at: now, egress: true, once: false }

/** By key. "@" stands for an identity, "#" for a member's id or "guest", "*" for any ending. */
export const RECORDS: Record<string, Kept> = {
  lanhe_opening_seen: { sample: '1' },
  lanhe_privacy_ok: { sample: '1' },
  lanhe_client_id: { sample: 'c-phone', precious: true },
  lanhe_me_cache_v1: {
    sample: { id: '1', name: '巴图', phone: '138', phone_full: '13800138000', points: 2, member_discount_rate: 0.7 },
  },
  lanhe_deleting_v1: { sample: '' },
  lanhe_ai_consent_v1: { sample: 'yes' },
  lanhe_age_skip_until: { sample: '9999999999999' },
  lanhe_push_asked_v1: { sample: '1' },
  lanhe_update_later_v1: { sample: { v: '9.0.0', at: now } },
  lanhe_ann_seen_v1: { sample: ['a1'] },
  lanhe_taps_v1: { sample: ['n1|1|default'] },
  lanhe_silent: { sample: '0' },
  lanhe_home_input_mode_v1: { sample: 'voice' },

  'lanhe_last_delivery_info_v1:@': { sample: address },
  'lanhe_cart_note_v1:@': { sample: '花生过敏' },
  'lanhe_addr_book:@': { sample: [{ ...address, ts: now }], precious: true },
  'lanhe_review_half_written_v1:@': { sample: [{ id: 'o7', stars: 2, text: '写了一半' }], precious: true },
  'lanhe_active_order:@': {
    sample: { id: 'o7', pickup_no: '107', status: 'making', created_at: now, items: [{ name: '手把肉', qty: 1 }] },
  },
  'lanhe_pending_order:#': {
    sample: {
      key: 'k1',
      payloadHash: 'h',
      nonce: 'n',
      payload: { items: [{ id: 'shouba', qty: 1 }], note: '', fulfillment: 'dine_in' },
      ts: now,
      state: 'unknown',
    },
    precious: true,
  },
  'lanhe_pending_order:#:done': { sample: { key: 'k0', at: now } },
  lanhe_sched_reminders: { sample: { [`s1@${iso(now + DAY_MS)}`]: 'n1' }, precious: true },
  'lanhe_reminders_aside_v1:@': {
    sample: [
      {
        id: 'n0',
        content: { title: '豆卷', body: '买奶', data: { kind: 'note', owner: 'u:1' } },
        trigger: { type: 'date', at: now + DAY_MS },
      },
    ],
    precious: true,
  },
  'lanhe:promo-reminder-schedules:v1': { sample: { 'b1:current': { notificationId: 'n2', scheduledFor: iso(now) } } },

  lanhe_doujuan_activity_v1: {
    sample: { level: 'normal', quietUntil: 0, dndUntil: 0, call: '', city: '北京', weatherOn: true, lastSeenAt: now },
    precious: true,
  },
  'lanhe_face_log_v1:@': { sample: [{ who: 'me', text: '你好', at: now }], precious: true },
  lanhe_widget_invite_v1: { sample: { visits: 1, declines: 0, done: false, lastShownDay: '' } },
  'lanhe_ui_spec_v15:@': {
    sample: {
      home: { order: ['weather'], hidden: ['weather'], talk_label: null },
      face: { pet_size: 'l', pet_position: 'left', talk_label: null },
      cards: { labels: { weight: '体重' }, hidden: [] },
      theme: { accent: 'gold', base: 'green', talk_shape: 'round' },
    },
  },
  'lanhe_cocreate_badges:@': { sample: ['first'] },
  lanhe_doujuan_style_v1: { sample: { 'u:9': { brief: true, src: '说短点', at: iso(now) } }, precious: true },
  'lanhe_exec_ledger_v1:@': {
    sample: { v: 1, entries: { a1: { h: 'h', st: 'done', tool: 'note', ok: true, receipt: { ok: true }, at: now } } },
    precious: true,
    evenGarbled: true,
  },

  'lanhe:doujuan-alarm:v1': {
    sample: { bedOn: true, bedHour: 22, bedMinute: 0, wakeOn: true, wakeHour: 6, wakeMinute: 0, wakeId: 'n3' },
    precious: true,
  },
  'lanhe:doujuan-wake-tone:v1': { sample: { tone: 'gentle', toneNote: '轻一点', at: now, epoch: 1 } },
  'lanhe:doujuan-wake-tone-epoch:v1': { sample: 1 },
  'lanhe:doujuan-morning-awake:v1': { sample: { day: dayOf(now), wakeId: 'n3', at: now } },
  lanhe_doujuan_weather_cache_v1: { sample: { ok: true, city: '北京', today: weather, tomorrow: weather, at: now } },
  lanhe_doujuan_nudge_ids_v1: { sample: { weather: 'n4' }, precious: true },
  lanhe_big_news_v1: { sample: { b1: { nid: 'n5', at: now + DAY_MS, state: 'scheduled' } }, precious: true },
  lanhe_opened_posts_v1: { sample: ['p1'], precious: true },
  lanhe_doujuan_quiet_tip_said_v1: { sample: '1' },
  'lanhe_butler_v1:@': {
    sample: {
      notes: [{ id: 'b1', title: '买奶', at: iso(now + DAY_MS), done: false, created_at: iso(now), notif: ['n6'] }],
      people: [{ id: 'b2', name: '妈妈', kind: '生日', month: 3, day: 8, notif: ['n7'] }],
    },
    precious: true,
  },
  'lanhe_doujuan_skills_v1:@': {
    sample: {
      skills: [
        {
          id: 's1',
          recipe: { name: '早安', triggers: ['早上好'], steps: [{ do: 'say', text: '早' }] },
          from: 'taught',
          created_at: iso(now),
          uses: 1,
        },
      ],
      growth: { xp: 30, day: dayOf(now), counts: { chat: 1 } },
    },
    precious: true,
  },

  'lanhe_phone_notes_v1:@': { sample: [note], precious: true, evenGarbled: true },
  'lanhe_phone_notes_tomb_v1:@': { sample: [{ obj: '香菜', at: now }], precious: true, evenGarbled: true },
  'lanhe_phone_notes_once_spent_v1:@': { sample: ['1|香菜'], precious: true, evenGarbled: true },
  'lanhe_phone_notes_replace_v1:@': { sample: { gone: note, item: note, at: now } },
  'lanhe_slim_v1:@': {
    sample: {
      profile: {
        goal: 'cut',
        sex: 'f',
        heightCm: 165,
        age: 30,
        lightDay: dayOf(now),
        fatMark: 30,
        bmiRefusedAt: 0,
        cloudBodyConsent: true,
        dnd: null,
        _gen: { goal: 1 },
      },
      weights: [
        { t: now - DAY_MS, v: 66 },
        { t: now, v: 65, eid: 'a1' },
      ],
      meals: [{ t: now, what: '米饭', kcal: 200, protein: 4 }],
      workouts: [{ t: now, kind: 'walk' }],
    },
    precious: true,
    evenGarbled: true,
  },
  'lanhe:doujuan-slim-remind:v1': { sample: { on: true, hour: 7, minute: 30, id: 'n8' } },

  lanhe_writing_outbox_v1: {
    sample: {
      ops: [
        { type: 'create', ...queued, ...text, kind: 'letter' },
        { type: 'audio', ...queued, op_id: 'op_2', uri: 'file:///gone.m4a', chapter_idx: null },
      ],
      idMap: { local_0: 'd0' },
      status: 'offline',
      lastSyncedAt: iso(now),
    },
    precious: true,
  },
  lanhe_writing_outbox_v1_garbled: { sample: '[{' },
  'lanhe_writing_last_draft_v1:#': {
    sample: {
      author: '1',
      draft: {
        id: 'd0',
        kind: 'book',
        ...text,
        rev: 1,
        chars: 5,
        current_chapter: 1,
        photos: [{ id: 'f1', url: '/f1.jpg', caption: '雪' }],
        chapters: [{ idx: 1, title: '雪', status: 'draft', chars: 5 }],
        polished: text,
        review: { status: 'fixed', reasons: ['错字'] },
      },
    },
  },
  lanhe_writing_photo_hint_v1: { sample: '1' },
  lanhe_home_tips_used_v1: { sample: '1' },
  lanhe_fab_tip_seen: { sample: '1' },
  lanhe_first_meet: { sample: '1' },
  lanhe_city_asked: { sample: '1' },
  lanhe_last_greet: { sample: '1' },
  'lanhe_bubble_*': { sample: dayOf(now) },
  lanhe_food_prompt_day: { sample: dayOf(now) },
  lanhe_reader_host: { sample: 'doujuan' },
  lanhe_doujuan_float_pos_v1: { sample: { side: 'left', ry: 0.5 } },
}

const ENTRIES = Object.entries(RECORDS).map(([name, kept]) => {
  const pattern = name.replace('@', '(guest|u:\\d+)').replace('#', '(guest|\\d+)').replace('*', '.+')
  return { pattern: new RegExp(`^${pattern}$`), kept }
})

export const keptUnder = (key: string): Kept | undefined => ENTRIES.find(({ pattern }) => pattern.test(key))?.kept

export const asText = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value))

/** Without these a record is thrown away whole, and its other fields reach nobody. */
const NAMING = new Set(['id', 'key', 'ok', 'author', 'type', 'draftKey', 'owner', 'created_at', 'do'])
const STRAYS = [null, 7, '七', true, [], {}, { a: {} }]

/** The same shape with `wrong` in every field. A list also gets strays, and each entry once for each field spoilt alone. */
export function spoilt(value: unknown, wrong: unknown): unknown {
  if (Array.isArray(value)) {
    const singly = value
      .filter(isFields)
      .flatMap((entry) => Object.keys(entry).map((name) => ({ ...entry, [name]: wrong })))
    const all = [...STRAYS, ...value.map((entry) => spoilt(entry, wrong)), ...singly]
    return all.map((entry, index) =>
      isFields(entry) && typeof entry.id === 'string' ? { ...entry, id: `e${index}` } : entry,
    )
  }
  if (!isFields(value)) return wrong
  const fields = Object.entries(value).map(([name, field]) => [name, NAMING.has(name) ? field : spoilt(field, wrong)])
  return Object.fromEntries(fields)
}
