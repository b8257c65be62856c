// What the people of the long run do, and what happens to them.
import { codeOf, messageOf } from '#common/errors.ts'
import { hearTakenBack, noteAddresses } from './people.ts'
import { one, type Run, type Steps } from './run.ts'
import { CHAIN } from './steps/chain.ts'
import { PAYMENTS } from './steps/payments.ts'
import { PIECES } from './steps/pieces.ts'
import { WALLETS } from './steps/wallets.ts'

const STEPS: Steps = { ...PAYMENTS, ...PIECES, ...WALLETS, ...CHAIN }

/** What a wallet refuses, or cannot do while a service is away: the ledger says later what came of it. */
function allowRefusal(error: unknown): void {
  if (codeOf(error) === null && messageOf(error) !== 'fetch failed') throw error
}

/** One random step. */
export async function takeStep(run: Run): Promise<void> {
  const name = one(run, Object.keys(STEPS)) ?? ''
  await STEPS[name]?.(run).catch(allowRefusal)
  for (const person of run.people) {
    hearTakenBack(person)
    noteAddresses(person)
  }
}
