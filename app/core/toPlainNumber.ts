const thousands = /^([+-]?)\$? ?(\d{1,3}(?:,\d{3})+(?![\d,]))?/

/**
 * Removes the dollar sign and the commas between thousands from a number such as "$1,284.50".
 * Returns other texts as they are.
 */
export const toPlainNumber = (text: string) =>
  text.trim().replace(thousands, (_, sign, digits = '') => sign + digits.replaceAll(',', ''))
