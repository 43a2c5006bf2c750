// Mainland mobile numbers, typed or read out.

/** A whole mobile number: 1, then 3 to 9, then nine digits. */
export const isMobile = (text: string): boolean => /^1[3-9]\d{9}$/.test(text)

export const digitsOf = (text: string): string => text.replace(/\D/g, '')

const DIGITS: Record<string, string> = {
  零: '0',
  〇: '0',
  一: '1',
  幺: '1',
  么: '1',
  二: '2',
  两: '2',
  三: '3',
  四: '4',
  五: '5',
  六: '6',
  七: '7',
  八: '8',
  九: '9',
}

/** The text with spoken and full-width digits as plain ones. 十 and 百 are not digits and stay. */
export const spokenDigits = (text: string): string =>
  text.replace(/[零〇一幺么二两三四五六七八九０-９]/g, (sign) => DIGITS[sign] ?? String(sign.charCodeAt(0) - 0xff10))

/** "138 0013 8000" */
export const groupedPhone = (phone: string): string => phone.replace(/^(\d{3})(\d{4})(\d{4})$/, '$1 $2 $3')

/** "138****8000" */
export const maskedPhone = (phone: string): string => `${phone.slice(0, 3)}****${phone.slice(7)}`
