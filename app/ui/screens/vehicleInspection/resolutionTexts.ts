/** Why a truck with reported defects may be driven. */
export const resolutionTexts = {
  corrected: 'Defects are corrected.',
  safe: 'Defects do not need be corrected for safe operation of the vehicle.',
}
