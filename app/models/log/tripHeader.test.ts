/*
 * Checks which header values are reported as changed when a log is compared with the driver's
 * entry. Rows override parts of a matching pair, so two empty overrides mean no difference.
 */
import { expect, test } from 'vitest'
import { findHeaderChanges } from './tripHeader'

const bo = { remoteId: '2', firstName: 'Bo', lastName: 'Low', email: 'bo@x.example' }
const al = { ...bo, remoteId: '3', firstName: 'Al', email: null }
/**
 * The stored text is split at whitespace and joined with single spaces before it is compared, so
 * "A  B " becomes "A B" and matches the entered trailers A and B.
 */
const log = { shippingInfo: 'BOL 1', trailerInfo: 'A  B ', coDriver: bo }
/**
 * The co-driver is a copy, so the unchanged case passes only if people are compared by their
 * values.
 */
const same = { shippingInfo: 'BOL 1', trailers: ['A', 'B'], coDriver: { ...bo } }

test.each([
  ['an unchanged header', {}, {}, {}],
  ['one trailer less', {}, { trailers: ['B'] }, { trailerInfo: 'B' }],
  ['no more trailers', {}, { trailers: [] }, { trailerInfo: null }],
  ['still no trailers', { trailerInfo: null }, { trailers: [] }, {}],
  [
    'no trailers where nothing had been entered',
    { trailerInfo: '' },
    { trailers: [] },
    { trailerInfo: null },
  ],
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
  ['no more co-driver', {}, { coDriver: null }, { coDriver: null }],
  [
    'a first co-driver',
    { coDriver: null },
    {},
    {
      'coDriver.remoteId': '2',
      'coDriver.firstName': 'Bo',
      'coDriver.lastName': 'Low',
      'coDriver.email': 'bo@x.example',
    },
  ],
])('only the header values that differ are returned for %s', (_, before, entered, expected) => {
  expect(findHeaderChanges({ ...log, ...before }, { ...same, ...entered })).toEqual(expected)
})
