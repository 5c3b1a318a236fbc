import { expect, test } from 'vitest'
import { findHeaderChanges } from './tripHeader'

const bo = { remoteId: '2', firstName: 'Bo', lastName: 'Low', email: 'bo@x.example' }
const al = { ...bo, remoteId: '3', firstName: 'Al', email: null }
const log = { shippingInfo: 'BOL 1', trailerInfo: 'A  B ', coDriver: bo }
const same = { shippingInfo: 'BOL 1', trailers: ['A', 'B'], coDriver: { ...bo } }

test.each([
  ['nothing', {}, {}, {}],
  ['a trailer less', {}, { trailers: ['B'] }, { trailerInfo: 'B' }],
  ['no trailer', {}, { trailers: [] }, { trailerInfo: null }],
  ['still none', { trailerInfo: null }, { trailers: [] }, {}],
  ['none where nothing was said', { trailerInfo: '' }, { trailers: [] }, { trailerInfo: null }],
  [
    'another co-driver',
    {},
    { coDriver: al, shippingInfo: '' },
    {
      shippingInfo: '',
      'coDriver.remoteId': '3',
      'coDriver.firstName': 'Al',
      'coDriver.email': null,
    },
  ],
  ['the co-driver goes', {}, { coDriver: null }, { coDriver: null }],
  [
    'the first co-driver',
    { coDriver: null },
    {},
    {
      'coDriver.remoteId': '2',
      'coDriver.firstName': 'Bo',
      'coDriver.lastName': 'Low',
      'coDriver.email': 'bo@x.example',
    },
  ],
])('only what differs is recorded: %s', (_, before, entered, expected) => {
  expect(findHeaderChanges({ ...log, ...before }, { ...same, ...entered })).toEqual(expected)
})
