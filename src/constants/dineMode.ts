/** How a meal reaches its guest. */
export type DineMode = 'dine_in' | 'takeout' | 'delivery' | 'shipping'

export const isSentOut = (mode: DineMode): mode is 'delivery' | 'shipping' => mode === 'delivery' || mode === 'shipping'
