import { Colors } from 'app/ui/theme'

/** The colors that a form's template can name. */
const colors = new Map([
  ['white', Colors.whiteColor],
  ['offWhite', Colors.offWhiteColor],
  ['black', Colors.blackColor],
  ['lightGray', Colors.offWhiteColor],
  ['gray', Colors.mediumGrayColor],
  ['darkGray', Colors.circleFadeColor],
  ['red', Colors.redColor],
  ['green', Colors.greenColor],
  ['blue', '#007AFF'],
  ['yellow', Colors.yellowColor],
  ['gold', Colors.goldColor],
  ['orange', '#F39C12'],
  ['purple', '#9694D7'],
  ['transparent', Colors.transparentColor],
])

export const getColor = (name: string | null | undefined, otherwise: string) =>
  colors.get(name ?? '') ?? otherwise

/** Returns the template's word if the phone knows it, or else `otherwise`. */
export const pickWord = <const Word extends string, const Other>(
  word: string | null | undefined,
  known: readonly Word[],
  otherwise: Other,
): Word | Other => known.find(other => other === word) ?? otherwise
