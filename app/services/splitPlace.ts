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

// The shortest match for the town leaves the longest name for the state. Otherwise, "charleston
// west virginia" would be in Virginia.
const ending = new RegExp(`^(.+?) (${Object.keys(states).join('|')}|[a-z]{2})$`)

/** Splits a text from `toSearch` into a place's name and the codes of the states it may mean. */
export function splitPlace(search: string): [name: string, states: readonly string[]] {
  const [, name, state] = ending.exec(search) ?? []
  if (!name || !state) return [search, []]
  // NL is both Nuevo León and the newer code of Newfoundland, which the database lists as NF.
  if (state === 'nl') return [name, ['NL', 'NF']]
  return [name, [states[state] ?? state.toUpperCase()]]
}
