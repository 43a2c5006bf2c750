const MODES = ['dine_in', 'takeout', 'delivery', 'shipping'] as const

/** How a meal reaches its guest. */
export type DineMode = (typeof MODES)[number]

export const dineModeOf = (value: unknown): DineMode | null => MODES.find((mode) => mode === value) ?? null

export const isSentOut = (mode: DineMode): mode is 'delivery' | 'shipping' => mode === 'delivery' || mode === 'shipping'
