/**
 * Common passwords that are long enough for a wallet. Those with a single repeated character are not listed, since
 * `isTriedFirst` recognises them.
 */
const TRIED_FIRST: ReadonlySet<string> = new Set([
  ...['12345678', '123456789', '1234567890', '87654321', '12341234', '12121212', '123123123', '1q2w3e4r', '1qaz2wsx'],
  ...[
    'password',
    'password1',
    'password123',
    'passw0rd',
    'p@ssw0rd',
    'passwort',
    'qwertyui',
    'qwertyuiop',
    'qwerty123',
  ],
  ...['abcdefgh', 'abcd1234', 'asdfghjk', 'iloveyou', 'sunshine', 'princess', 'football', 'baseball', 'superman'],
])

/** Whether this password is one of the first that anybody would try. */
export const isTriedFirst = (password: string): boolean =>
  TRIED_FIRST.has(password.toLowerCase()) || /^(.)\1*$/su.test(password)
