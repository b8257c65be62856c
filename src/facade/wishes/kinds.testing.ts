// Everything that people pay for. Add a new kind of payment to the file of its subject, and every trial takes it up.
// The app may have been restarted since a wish was made, so the wishes load the app's code at each use.
import { MARKET } from './market.testing.ts'
import { NETWORK } from './network.testing.ts'
import { PEOPLE } from './people.testing.ts'
import { SWAPS } from './swaps.testing.ts'
import { TOKENS } from './tokens.testing.ts'
import type { Kind } from './town.testing.ts'

export const KINDS: Readonly<Record<string, Kind>> = { ...PEOPLE, ...MARKET, ...NETWORK, ...TOKENS, ...SWAPS }
