/*
 * Checks the behavior that the error classes share: a code selects a default text, options can
 * replace that text or add details, and a code without a text is refused on construction.
 */
import { expect, test } from 'vitest'
import { ApplicationError } from './ApplicationError'
import { BackendError } from './BackendError'
import { ChangeRequestError } from './log/ChangeRequestError'
import { EditEldEventError } from './log/EditEldEventError'

test('an error has its code, its text and the stack of the code that threw it', () => {
  const error = new BackendError(BackendError.StaleOperation, { errors: [{ code: 1 }] })
  expect(error).toMatchObject({
    name: 'BackendError',
    code: 'StaleOperation',
    xrid: '-',
    errors: [{ code: 1 }],
  })
  expect(error.message).toMatch(/^The operation failed because it was operating on stale data\./)
  // The first line of the stack holds the name and message, so the second is the innermost call.
  // It must be this test, not a constructor of the error classes.
  expect(error.stack?.split('\n')[1]).toContain('errors.test')
  expect(BackendError.matchesCode(error, 'StaleOperation')).toBe(true)
  expect(BackendError.matchesCode(error, 'InternalError')).toBe(false)
  // The same code doesn't match when asked through another error class.
  expect(ApplicationError.matchesCode(error, 'StaleOperation')).toBe(false)
})

test('a custom message replaces the default text of an error, unless it is empty', () => {
  expect(new BackendError('NodeNotFound', { message: 'Gone', xrid: null })).toMatchObject({
    message: 'Gone',
    xrid: null,
  })
  expect(new ChangeRequestError('INACTIVE', { message: '' }).message).toBe(
    'Change request is inactive on server.',
  )
})

// `NodeNotFound` has a text as a backend code but not as an application code, and `NoError` is a
// defined constant without one.
test.each([
  [() => new BackendError('Nonsense'), 'backend code was not recognized'],
  [() => new ApplicationError('NodeNotFound'), 'app error code was not recognized'],
  [
    () => new ChangeRequestError('Nonsense'),
    'reason for invalid change request was not recognized',
  ],
  [
    () => new EditEldEventError(EditEldEventError.NoError),
    'reason for invalid ELD event edit operation was not recognized',
  ],
])('an error code without a text throws', (create, message) => {
  expect(create).toThrow(message)
})
