/** Why a truck with reported defects may drive. */
export const resolutionTexts = {
  corrected: 'Defects are corrected.',
  safe: 'Defects do not need be corrected for safe operation of the vehicle.',
}
