import { withoutAccents } from 'app/core/withoutAccents'

/** Codes of the states and provinces, by the names that people type after a town. */
const states: Readonly<Record<string, string>> = {
  alabama: 'AL',
  alaska: 'AK',
  alberta: 'AB',
  arizona: 'AZ',
  arkansas: 'AR',
  'british columbia': 'BC',
  california: 'CA',
  colorado: 'CO',
  connecticut: 'CT',
  delaware: 'DE',
  'district of columbia': 'DC',
  florida: 'FL',
  georgia: 'GA',
  hawaii: 'HI',
  idaho: 'ID',
  illinois: 'IL',
  indiana: 'IN',
  iowa: 'IA',
  kansas: 'KS',
  kentucky: 'KY',
  louisiana: 'LA',
  maine: 'ME',
  manitoba: 'MB',
  maryland: 'MD',
  massachusetts: 'MA',
  michigan: 'MI',
  minnesota: 'MN',
  mississippi: 'MS',
  missouri: 'MO',
  montana: 'MT',
  nebraska: 'NE',
  nevada: 'NV',
  'new brunswick': 'NB',
  'new hampshire': 'NH',
  'new jersey': 'NJ',
  'new mexico': 'NM',
  'new york': 'NY',
  newfoundland: 'NF',
  'newfoundland and labrador': 'NF',
  'north carolina': 'NC',
  'north dakota': 'ND',
  'northwest territories': 'NT',
  'nova scotia': 'NS',
  nunavut: 'NU',
  ohio: 'OH',
  oklahoma: 'OK',
  ontario: 'ON',
  oregon: 'OR',
  pennsylvania: 'PA',
  'prince edward island': 'PE',
  'puerto rico': 'PR',
  quebec: 'QC',
  'rhode island': 'RI',
  saskatchewan: 'SK',
  'south carolina': 'SC',
  'south dakota': 'SD',
  tennessee: 'TN',
  texas: 'TX',
  utah: 'UT',
  vermont: 'VT',
  virginia: 'VA',
  washington: 'WA',
  'west virginia': 'WV',
  wisconsin: 'WI',
  wyoming: 'WY',
  yukon: 'YT',
}

// An apostrophe belongs to the name: the end of "Val-d'Or" isn't Oregon.
const gap = "[^\\w'’]+"
const anyState = `${Object.keys(states).join('|')}|[a-z]\\.?[a-z]`
const postalCode = '\\d{5}(?:-?\\d{4})?|[a-z]\\d[a-z][ -]?\\d[a-z]\\d'
const country = 'u\\.?s\\.?a?|united states(?: of america)?|canada'

// The shortest match for the name leaves the longest one for the state. Otherwise, "charleston west
// virginia" would be in Virginia.
const parts = new RegExp(
  `^(.+?)(?:${gap}(${anyState}))?(?:${gap}(?:${postalCode}))?(?:${gap}(?:${country}))?\\W*$`,
)

/**
 * Splits a text into the name of a place or its address, and the codes of the states it may mean.
 * Leaves out the postal code and the country.
 */
export function splitPlace(text: string): [name: string, states: readonly string[]] {
  const [, name = '', state = ''] = parts.exec(withoutAccents(text).toLowerCase()) ?? []
  const code = states[state] ?? state.replace('.', '').toUpperCase()
  // NL is both Nuevo León and the newer code of Newfoundland, which the database lists as NF.
  return [name, code === 'NL' ? ['NL', 'NF'] : code ? [code] : []]
}
