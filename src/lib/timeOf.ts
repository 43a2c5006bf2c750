/** The moment in ms that a server's text names; NaN for any other. The phone's parser takes no blank before the hour. */
export const timeOf = (text: string): number => Date.parse(text.replace(/(?<=\d) (?=\d)/, 'T'))
