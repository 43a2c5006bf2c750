/** How a meal reaches its guest. */
export type DineMode = 'dine_in' | 'takeout' | 'delivery' | 'shipping'
