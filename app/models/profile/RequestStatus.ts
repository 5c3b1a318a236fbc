const headerTexts = new Map([
  ['PENDING', 'APPROVAL\nPENDING'],
  ['ACCEPTED', 'APPROVAL\nGRANTED'],
  ['REJECTED', 'REQUEST\nREJECTED'],
])

/** What became of a driver's request to join a carrier. The back-end may know more of them. */
export const RequestStatus = {
  Pending: 'PENDING',
  Accepted: 'ACCEPTED',
  Rejected: 'REJECTED',
  _toHeaderText: (status: string) => headerTexts.get(status) ?? 'REQUEST\nSENT',
} as const
