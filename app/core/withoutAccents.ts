/** Removes accents from the letters of a text, for systems that only accept plain letters. */
export const withoutAccents = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '')
