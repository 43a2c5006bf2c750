/** Heads whatever is shared of a rewrite. */
export const PROUD_TITLE = '我的豆卷是我调教的'
