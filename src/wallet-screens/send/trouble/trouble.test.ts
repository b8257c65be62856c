import { expect, test } from 'vitest'
import { Contested, Failure } from '#common/errors.ts'
import { troubleOf } from './trouble.ts'

const cause = new Error('ARC: no answer')

test.each([
  [
    new Failure('outcome-unknown', 'No answer from the network. It may have gone out all the same. Send it again.', {
      cause,
    }),
    {
      title: 'No answer from the network.',
      text: 'It may have gone out all the same. Send it again.',
      details: 'ARC: no answer',
      unsure: true,
    },
  ],
  // A payment to a person wraps the error in another one. Only the cause says that another payment took the coin.
  [
    new Failure('outcome-unknown', 'Your payment may have gone out.', {
      cause: new Contested(new Failure('coins-gone', 'A coin was spent.'), 'ab'.repeat(32)),
    }),
    {
      title: 'Another payment used the same coin.',
      text: expect.stringContaining('in about ten minutes'),
      unsure: true,
    },
  ],
  [
    new Failure('refused', 'ARC rejected the transaction (HTTP 400): bad'),
    {
      title: 'The network refused the payment.',
      details: 'ARC rejected the transaction (HTTP 400): bad',
      unsure: false,
    },
  ],
  [new Failure('not-found', 'Nobody is $bob.'), { title: 'Nobody is $bob.', text: 'Nothing was sent.', unsure: false }],
  // After an unknown error, the payment may have gone out.
  [
    new TypeError('x is undefined'),
    { title: 'Your payment may have gone out.', details: 'x is undefined', unsure: true },
  ],
])('the user reads what to do after: %s', (error, trouble) => expect(troubleOf(error)).toMatchObject(trouble))
