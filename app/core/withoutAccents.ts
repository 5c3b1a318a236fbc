/** Letters that don't consist of a plain letter and an accent. */
const others: Readonly<Record<string, string>> = {
  Đ: 'D',
  đ: 'd',
  Ł: 'L',
  ł: 'l',
  Ø: 'O',
  ø: 'o',
  ß: 'ss',
}

/** Removes accents from the letters of a text, for systems that only accept plain letters. */
export const withoutAccents = (text: string) =>
  text
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^\0-\x7f]/g, letter => others[letter] ?? letter)
