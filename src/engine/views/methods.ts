/*
 * Binds the view functions to the wallet: each is written with the wallet as its first parameter,
 * but callers leave that out, as in `wallet.readingExtra(address, loaded)`, and the views reach
 * one another the same way.
 */
import { method } from '../methods.ts'
import { balances, owedAt, readingBySource, readingExtra } from './balances.ts'
import { footprint } from './footprint.ts'
import { runTokens } from './run-tokens.ts'
import { tokenAddresses, tokensShown } from './tokens-shown.ts'
import { ordinalsForScreens, ordinalsPage, state } from './wallet-state.ts'

/** What screens see of the wallet. */
export class ViewMethods {
  balances = method(balances)
  footprint = method(footprint)
  ordinalsForScreens = method(ordinalsForScreens)
  ordinalsPage = method(ordinalsPage)
  owedAt = method(owedAt)
  readingBySource = method(readingBySource)
  readingExtra = method(readingExtra)
  runTokens = method(runTokens)
  state = method(state)
  tokenAddresses = method(tokenAddresses)
  tokensShown = method(tokensShown)
}
