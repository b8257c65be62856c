// What the people of the long run do, and what happens to them.
import { codeOf, messageOf } from '#common/errors.ts'
import { hearTakenBack, noteAddresses, save } from './people.testing.ts'
import { one, type Run, type Steps } from './run.testing.ts'
import { CHAIN } from './steps/chain.testing.ts'
import { PAYMENTS } from './steps/payments.testing.ts'
import { PIECES } from './steps/pieces.testing.ts'
import { FORGETS, WALLETS } from './steps/wallets.testing.ts'
import { inSight, lostFromSight, shownThoughSpent } from './truth.testing.ts'

const STEPS: Steps = { ...PAYMENTS, ...PIECES, ...WALLETS, ...CHAIN }

/** A wallet may refuse a step, or fail while a service is away. The ledger shows later what came of it. */
function allowRefusal(error: unknown): void {
  if (codeOf(error) === null && messageOf(error) !== 'fetch failed') throw error
}

/** One random step. */
export async function takeStep(run: Run): Promise<void> {
  const name = one(run, Object.keys(STEPS)) ?? ''
  const before = run.people.map(({ wallet }) => inSight(run.network, wallet))
  await STEPS[name]?.(run).catch(allowRefusal)
  for (const [place, person] of run.people.entries()) {
    const lost = lostFromSight(run.network, person.wallet, before[place] ?? new Map())
    if (lost.length > 0 && name !== FORGETS) run.lost.push({ step: name, lost })
    const spent = shownThoughSpent(run.network, person.wallet)
    if (spent.length > 0) run.spent.push({ step: name, spent })
    hearTakenBack(person)
    noteAddresses(person)
    save(person.wallet)
  }
}
