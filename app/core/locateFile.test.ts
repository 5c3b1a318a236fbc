/*
 * Checks that bare names, even with a colon as in `urn:7.jpg`, are joined to the folder, while
 * paths and addresses stay as they are.
 */
import { expect, test } from 'vitest'
import { locateFile } from './locateFile'

test.each([
  ['photo.jpg', '/library/photo.jpg'],
  ['urn:7.jpg', '/library/urn:7.jpg'],
  ['/photos/7.jpg', '/photos/7.jpg'],
  ['file:///photos/7.jpg', 'file:///photos/7.jpg'],
  ['blob:http://localhost/7', 'blob:http://localhost/7'],
])('the file %s is located at %s', (name, path) => {
  expect(locateFile('/library', name)).toBe(path)
})
