/** Cents as yuan with both decimals: 1250 gives "12.50". */
export const yuanOfCents = (cents: number): string => (cents / 100).toFixed(2)

/** Whether a rate means a discount at all: strictly between 0 and 1. */
export const isDiscount = (rate: number | null | undefined): rate is number =>
  typeof rate === 'number' && rate > 0 && rate < 1

/** A rate in tenths, as prices are spoken of: 0.85 gives "8.5". */
export const zheOf = (rate: number): string => String(Math.round(rate * 100) / 10)

/** "8.5折", or "会员价" for a rate that is no discount. */
export const zheText = (rate: number | null | undefined): string => (isDiscount(rate) ? `${zheOf(rate)}折` : '会员价')

/** An amount in yuan to the nearest cent: 3 × 12.1 gives 36.3. */
export const toTheCent = (yuan: number): number => Math.round(yuan * 100) / 100
