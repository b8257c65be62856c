// Kinds of payments that the tests try. Add a new one to the file of its subject. Load the app's code inside the
// functions of a wish, because the app may have been restarted since the wish was made.
import { MARKET } from './market.testing.ts'
import { NETWORK } from './network.testing.ts'
import { PEOPLE } from './people.testing.ts'
import { SWAPS } from './swaps.testing.ts'
import { TOKENS } from './tokens.testing.ts'
import type { Kind } from './town.testing.ts'

export const KINDS: Readonly<Record<string, Kind>> = { ...PEOPLE, ...MARKET, ...NETWORK, ...TOKENS, ...SWAPS }
