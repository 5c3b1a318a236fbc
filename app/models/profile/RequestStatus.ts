const headerTexts = new Map([
  ['PENDING', 'APPROVAL\nPENDING'],
  ['ACCEPTED', 'APPROVAL\nGRANTED'],
  ['REJECTED', 'REQUEST\nREJECTED'],
])

/** The status of a driver's request to join a carrier. The backend may send other values, too. */
export const RequestStatus = {
  Pending: 'PENDING',
  Accepted: 'ACCEPTED',
  Rejected: 'REJECTED',
  _toHeaderText: (status: string) => headerTexts.get(status) ?? 'REQUEST\nSENT',
} as const
