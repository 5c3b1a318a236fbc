/*
 * Checks what callers may rely on in the platform's storage: files in the documents folder first,
 * then the two key-value stores, which share one test because they must behave alike. Each test is
 * one history in which later steps build on the files or keys that earlier ones left.
 */
import { expect, test } from 'vitest'
import { files } from './files'
import { keyValue } from './keyValue'
import { secureStorage } from './secureStorage'

test('files can be written, appended to, measured, moved, copied, listed and deleted', async () => {
  const folder = `${files.documents}/a/b`
  await files.createFolder(folder)
  // Creating a folder that exists isn't an error.
  await files.createFolder(folder)
  const path = `${folder}/log ä.txt`
  expect(await files.exists(path)).toBe(false)
  await expect(files.readText(path)).rejects.toThrow()
  await expect(files.size(path)).rejects.toThrow()

  await files.write(path, 'a much longer text')
  // The second text is shorter, so leftovers of the first would show if the file weren't
  // truncated.
  await files.write(path, 'Zoë')
  await files.append(path, new Uint8Array([33, 10]))
  await files.append(`${folder}/new`, 'new')
  expect(await files.readText(path)).toBe('Zoë!\n')
  // The "ë" takes two bytes, 195 and 171, so five characters measure six bytes.
  expect([...(await files.readBytes(path))]).toEqual([90, 111, 195, 171, 33, 10])
  expect(await files.size(path)).toBe(6)
  expect(await files.md5(`${folder}/new`)).toBe('22af645d1859cb5ca6da0c484f1f37ea')

  await files.copy(path, `${folder}/copy`)
  // The target exists already, and the move replaces it.
  await files.move(path, `${folder}/new`)
  expect((await files.list(folder)).sort()).toEqual(['copy', 'new'])
  expect(await files.readText(`${folder}/new`)).toBe('Zoë!\n')
  expect(await files.exists(folder)).toBe(true)

  await files.delete(`${files.documents}/a`)
  await files.delete(`${files.documents}/a`)
  expect(await files.exists(folder)).toBe(false)
  await expect(files.write(path, 'no folder')).rejects.toThrow()
})

test.each([
  ['small settings', keyValue],
  ['secrets', secureStorage],
])('%s are kept until they are replaced or removed', async (_, storage) => {
  expect(await storage.getItem('a.b-c_1')).toBeNull()
  await Promise.all([storage.setItem('a.b-c_1', '{"ä": 1}'), storage.setItem('other', 'x')])
  expect(await storage.getItem('a.b-c_1')).toBe('{"ä": 1}')
  // The writes overlap, and the last one called must win.
  await Promise.all(['1', '2', ''].map(text => storage.setItem('a.b-c_1', text)))
  expect(await storage.getItem('a.b-c_1')).toBe('')
  await storage.removeItem('a.b-c_1')
  await storage.removeItem('a.b-c_1')
  expect(await storage.getItem('a.b-c_1')).toBeNull()
  expect(await storage.getItem('other')).toBe('x')
})
