/*
 * Checks how free Chinese text becomes something the coach can act on, first the parsers for
 * weights and meals, then routeBody, which chooses one route or none. The tables pair sentences
 * that look alike but must end differently, such as a weight reached and a weight wished for, or
 * the user's own and a husband's. Since routeBody takes the first rule that hits, a changed
 * pattern or a moved rule can shift rows that seem unrelated.
 */
import { expect, test } from 'vitest'
import { parseMealText, sumFoods } from './foods'
import { type BodyPending, type BodyRoute, mealSentence, routeBody } from './routeBody'
import { parseWeight } from './spokenWeight'

// Results are kg, and 斤 is half of one. 一百三 is 130 with the ten left out, so it gives 65, while
// 一百零三 is 103 and gives 51.5. A bare 160 is taken as kg but 170 as jin, unless the text names a
// unit elsewhere. Of several weights the present one counts; wishes, amounts lost, former weights,
// other people, lifted loads and food give null.
test.each([
  ['今天65.5公斤', 65.5],
  ['一百三十斤', 65],
  ['一百三斤', 65],
  ['一百零三斤', 51.5],
  ['10点称的七十五点五公斤', 75.5],
  ['160', 160],
  ['我170', 85],
  ['251', 125.5],
  // The rest of the text tells the unit of a bare number.
  ['瘦了五斤，现在126', 63],
  ['我130多斤', 65],
  ['身高175体重70公斤', 70],
  ['165的个子，118斤', 59],
  ['不对，不是130斤，是120斤', 60],
  ['130斤，不对，是128斤', 64],
  ['从160斤减到了140斤，下一站130斤', 70],
  ['我以前160斤现在130斤', 65],
  ['我天天吃羊肉都130斤了', 65],
  ['点两斤羊肉 对了我今天称了128斤', 64],
  ['教练，今天体重110斤', 55],
  ['目标达成，60公斤', 60],
  ['二十九公斤', null],
  ['29公斤', null],
  ['我想减60斤', null],
  ['我已经减了60斤', null],
  ['我以前160斤呢', null],
  ['谁说我150斤了', null],
  ['目标不是100斤了，改成108斤', null],
  ['我老公又胖了，现在180斤', null],
  ['我教练180斤', null],
  ['结婚前我只有45公斤', null],
  ['一只羊能有80斤吗', null],
  ['我硬拉都100公斤了', null],
  ['60斤羊肉多少钱', null],
])('%s weighs %s kg', (text, kg) => expect(parseWeight(text)).toBe(kg))

// A portion of dumplings is ten, 450 kcal, so twenty make two portions and five make half of one.
// Food that was denied is left out: after 没吃米饭，吃了面 only the noodles count.
test.each([
  ['早上吃了两个鸡蛋和一杯牛奶', '鸡蛋×2、牛奶', 300, 22],
  ['中午吃了牛肉面', '牛肉面', 700, 40],
  ['两碗牛肉面加荷包蛋', '牛肉面×2等', 1475, 87],
  ['吃了二十个饺子', '饺子十个×2', 900, 36],
  ['五个饺子', '饺子十个半份', 225, 9],
  ['三个饺子', '饺子十个×3', 1350, 54],
  ['没吃米饭，吃了面', '一碗面', 450, 14],
  ['半碗米饭', '米饭半份', 115, 2],
  ['吃了一半汉堡', '汉堡半份', 275, 14],
  ['一碗半米饭', '米饭×1.5', 345, 6],
])('%s is %s', (text, what, kcal, protein) => expect(parseMealText(text)).toEqual({ what, kcal, protein }))

test('the picker counts every portion', () => {
  // The repeated rice counts twice, 230 kcal and 4 g each time; soup adds neither a name nor a
  // number.
  expect(sumFoods(['rice', 'soup', 'rice'])).toEqual({ what: '米饭一碗、米饭一碗', kcal: 460, protein: 8 })
})

const weight = (kg: number, fix = false): BodyRoute => ({ kind: 'weight', kg, fix })
const NOODLES = { what: '一碗面', kcal: 450, protein: 14 }

// The third column is the question the coach asked last, and it changes the reading: a bare 170 is
// a weight only after the weight question. Opting out is the first rule and so beats the 130斤 in
// the same sentence. Clauses that merely wonder, like 要不要减肥, are removed before that rule, but a
// refusal beside them stands. After the age question 11岁 is accepted as the user's own stated age,
// since the fallback for loose numbers starts at 12; 不到18 becomes chat, and 8 gets no route.
test.each<[string, BodyRoute | null, BodyPending?]>([
  ['  ', null],
  ['130斤了，我不想减肥了', { kind: 'opt_out' }],
  ['别管我的体重', { kind: 'opt_out' }],
  ['我朋友特别瘦', null],
  ['不要瘦肉', null],
  ['我要瘦肉', null],
  ['要不要减肥', null],
  ['你说我想不想瘦', null],
  ['我不想减肥了，你要不要聊点别的', { kind: 'opt_out' }],

  ['今天65公斤', weight(65)],
  ['不对，改成 131 斤', weight(65.5, true)],
  ['我瘦到120斤了', weight(60)],
  ['没想到减到了一百二十斤', weight(60)],
  ['我想瘦到100斤', { kind: 'set_goal', goal: 'cut' }],
  ['等我瘦到100斤了再说', null],
  ['目标100斤，现在130斤', weight(65)],
  ['瘦了3斤', null],
  ['我胖了六十斤', null],
  ['瘦了20斤现在130斤', weight(65)],
  ['我老公180斤', null],
  ['我老公180斤，我110斤', weight(55)],
  ['7:30称的130斤', weight(65)],
  ['8点65公斤', weight(65)],
  ['跑了40分钟，体重130', weight(130)],
  ['130', weight(130), 'weight'],
  ['170', weight(85), 'weight'],
  ['我身高168', null, 'weight'],
  ['电话13800138000', null, 'weight'],
  ['称好了', { kind: 'weigh' }, 'weight'],

  ['提醒我明天称体重', null],
  ['提醒我吃了药', { kind: 'meal_unknown' }],
  ['恢复提醒', null],
  ['恢复陪练', { kind: 'resume' }],
  ['我妈让我恢复陪练', null],
  ['我没说恢复陪练', null],
  ['「恢复陪练」是什么意思', null],
  ['只是问问怎么恢复陪练', null],
  ['离薄肌还差多少', { kind: 'goal_status' }],

  ['女生', { kind: 'set_sex', sex: 'f' }, 'sex'],
  ['1.75', { kind: 'set_height', cm: 175 }, 'height'],
  ['175厘米', { kind: 'set_height', cm: 175 }, 'height'],
  ['跳过', { kind: 'set_height', cm: null }, 'height'],
  ['一米七五', null, 'height'],
  ['我今年25岁', { kind: 'set_age', age: 25 }, 'age'],
  ['我今年二十五', { kind: 'set_age', age: 25 }, 'age'],
  ['11岁', { kind: 'set_age', age: 11 }, 'age'],
  ['我妈50', { kind: 'chat' }, 'age'],
  ['不到18', { kind: 'chat' }, 'age'],
  ['二十八', { kind: 'set_age', age: 28 }, 'age'],
  ['我妈60 我34', { kind: 'set_age', age: 34 }, 'age'],
  ['我快18了', { kind: 'chat' }, 'age'],
  ['明年18', { kind: 'chat' }, 'age'],
  ['我们一共28个人', null, 'age'],
  ['25岁那年去过', null, 'age'],
  ['8', null, 'age'],

  ['我想练出腹肌', { kind: 'set_goal', goal: 'lean' }],
  ['保持体重就行', { kind: 'set_goal', goal: 'keep' }],
  ['今天膝盖疼', { kind: 'lighter', pain: true }],
  ['把练完那条撤了', { kind: 'undo_workout' }],
  ['还没练完', null],
  ['骑完了', { kind: 'done', cardio: true }],
  ['今天练啥', { kind: 'plan' }],
  ['这周怎么样', { kind: 'week' }],
  ['我还能吃多少', { kind: 'intake' }],

  ['刚才那个汉堡是想买的', { kind: 'clarify_buy', item: '汉堡' }],
  ['说错了，其实吃了面条', { kind: 'meal_fix', meal: NOODLES }],
  ['刚才那顿我没吃', { kind: 'meal_fix', meal: null }],
  ['我没吃汉堡', { kind: 'meal_fix', meal: null }],
  ['刚才没吃饱', null],
  ['我没吃早饭，想要包子', null],
  ['我没吃过羊排', null],
  ['今天没吃药', null],
  ['我吃了一碗面，再来个汉堡', { kind: 'meal', meal: NOODLES, rest: '再来个汉堡' }],
  ['我吃了一碗面，真香', { kind: 'meal', meal: NOODLES }],
  ['昨天没称，今天吃了一碗面', { kind: 'meal', meal: NOODLES }],
  ['奶茶不喝了，别的正常吃', null],
  ['我吃了个东西', { kind: 'meal_unknown' }],
])('%s', (text, route, pending = undefined) => expect(routeBody(text, pending)).toEqual(route))

// An empty name falls back to 一顿饭, and a long one is cut to 16 characters, the most that the card
// pattern in routeBody accepts.
test.each([
  ['半斤饺子', '半斤饺子'],
  ['', '一顿饭'],
  ['肉'.repeat(20), '肉'.repeat(16)],
])('the sentence for a photo of "%s" is read back as it was meant', (seen, what) => {
  // The round trip has to go through the card rule, which takes the stated numbers; the
  // spoken-meal rule after it would estimate the food afresh. 449.5 and 18.2 are rounded when the
  // sentence is made.
  expect(routeBody(mealSentence({ what: seen, kcal: 449.5, protein: 18.2 }))).toEqual({
    kind: 'meal',
    meal: { what, kcal: 450, protein: 18 },
  })
})
