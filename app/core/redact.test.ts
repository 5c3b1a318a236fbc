/*
 * Checks that `redact` hides secrets in texts, in nested JSON and in objects, and leaves
 * everything else as it was. The expected values matter as much for what stays readable as for
 * what is masked. The last test guards the running time of the patterns.
 */
import { expect, test } from 'vitest'
import { redact } from './redact'

// An unquoted number after a name that starts with "token" stays, while the quoted pincode is
// masked. The "]" inside "a]" must not end the list of tokens.
test.each([
  ['login for user=7 password=hunter2 done', 'login for user=7 password=*** done'],
  ['url=/v1/ping?access_token=abc.def&page=2', 'url=/v1/ping?access_token=***&page=2'],
  [
    'headers={Authorization: Basic YWxhZGRpbg==} status=200',
    'headers={Authorization: *** status=200',
  ],
  ['sent Bearer abc.def-ghi to /v1', 'sent Bearer *** to /v1'],
  ["{ installSecret: 'a b', id: 'i1' }", "{ installSecret: '***', id: 'i1' }"],
  [
    '{"old_password":"a\\"b\\\\","pincode":"123","name":"Zoë"}',
    '{"old_password":"***","pincode":"***","name":"Zoë"}',
  ],
  ['{"tokens":["a]",{"b":"c"}],"next":1}', '{"tokens":***,"next":1}'],
  [
    '{"signature":null,"password":"","noSignature":true}',
    '{"signature":null,"password":"","noSignature":true}',
  ],
  ['body={"password":"cut off in the mid', 'body={"password":"***'],
  ['setting busy flag for token=12', 'setting busy flag for token=12'],
  ['failed to retrieve access token for user=7', 'failed to retrieve access token for user=7'],
])('redacting "%s" masks its secrets only', (text, expected) => {
  expect(redact(text)).toBe(expected)
})

test('secrets are found in JSON that other JSON contains as text', () => {
  const body = (password: string) => JSON.stringify({ password, email: 'a@b.c' })
  const twice = (password: string) =>
    JSON.stringify({ body: JSON.stringify({ body: body(password) }) })
  // Here the password's opening quote has 3 backslashes. A quote inside the password has 7, and 7
  // % 8 isn't 3, so the search goes on. After a final backslash there are 11, and 11 % 8 is 3, so
  // the value ends.
  for (const password of ['plain', 'quo"te', 'back\\', '\\"', '"', '\\\\'])
    expect(redact(twice(password))).toBe(twice('***'))
})

test("secrets in objects are masked by their key at any depth, and the original isn't changed", () => {
  const user = { name: 'Zoë', accessToken: 't', toJSON: () => ({ name: 'Zoë', accessToken: 't' }) }
  // A signature is masked as a whole even if it is an object, but `false` and 3 stay, because only
  // objects and non-empty strings count as secret values.
  const state: Record<string, unknown> = {
    user,
    form: { login: { values: { email: 'a@b.c', newPassword: 'p' } } },
    wizard: { signature: { path: 'M0,0' }, noSignature: false },
    log: ['fcmToken=abc'],
    busy: { uniqueToken: 3 },
    error: new Error('bad password=p'),
  }
  // The cycle ends because a copy is registered before its fields are visited.
  state.self = state

  const copy = redact(state)
  expect(copy).toMatchObject({
    user: { name: 'Zoë', accessToken: '***' },
    form: { login: { values: { email: 'a@b.c', newPassword: '***' } } },
    wizard: { signature: '***', noSignature: false },
    log: ['fcmToken=***'],
    busy: { uniqueToken: 3 },
    error: { message: 'bad password=***' },
  })
  expect(copy.self).toBe(copy)
  expect(user.accessToken).toBe('t')
})

// A pattern that looks ahead without a limit would take minutes for this.
test("a megabyte without a space doesn't block the app", () => {
  const image = `image=${'tokenpassw'.repeat(100_000)}`
  expect(redact(image)).toBe(image)
})
