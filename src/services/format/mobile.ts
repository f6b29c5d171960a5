/** A mobile number of mainland China. */
export const isMobile = (text: string) => /^1[3-9]\d{9}$/.test(text.trim())
