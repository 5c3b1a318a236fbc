/** The plain letters of a text, for whoever takes only these. */
export const withoutAccents = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '')
