/*
 * Feeds partly filled forms to `broughtFrom` and compares the arguments it returns, or the message
 * it throws.
 */
import { expect, test } from 'vitest'
import { broughtFrom, type KnownWallet, NOT_GIVEN } from './known-wallet.ts'

/**
 * Twelve words. The Twetch cases build 13 words from it, which must be refused, and 24, which must
 * pass.
 */
const WORDS = 'legal winner thank year wave sausage worth useful legal winner thank yellow'

/**
 * The position in `brought` matters: each source has its own argument slot, with undefined in the
 * slots before it.
 */
const cases: [given: Partial<KnownWallet>, brought: unknown[] | RegExp][] = [
  [{ place: 'phrase' }, []],
  [{ place: 'phrase', words: ` ${WORDS}\n` }, [WORDS]],
  // The words belong to another choice, so they don't count here.
  [{ place: 'yours', words: WORDS }, /^Choose your Yours backup file/],
  [{ place: 'yours', yours: { name: 'a.json', text: '{}' } }, [undefined, '{}']],
  [{ place: 'twetch', words: `${WORDS} more` }, /^Enter the 12 words/],
  [{ place: 'twetch', words: `${WORDS} ${WORDS}` }, [undefined, undefined, `${WORDS} ${WORDS}`]],
  [{ place: 'backup' }, /^Choose your Quenrix backup file/],
  [{ place: 'backup', backup: { name: 'b.json', text: '{}', wallets: 2 } }, [undefined, undefined, undefined, '{}']],
]
test.each(cases)('only the chosen kind of wallet is taken from %j', (given, brought) => {
  const take = () => broughtFrom({ ...NOT_GIVEN, ...given })
  if (brought instanceof RegExp) expect(take).toThrow(brought)
  else expect(take()).toEqual(brought)
})
