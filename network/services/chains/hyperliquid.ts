/*
 * Answers Hyperliquid's two HTTP routes from its ledger. `/info` chooses an answer by the
 * question's `type` and hands it the user and the whole question, and a type without an answer
 * fails with 422. `/exchange` passes the signed action to the ledger. A refusal there is an
 * ordinary answer with status `err`, so a client must read the body to learn whether its payment
 * was taken.
 */
import { fromUnits } from '#chains/amounts.ts'
import type { SignedAction } from '#chains/hyperliquid/actions.ts'
import { PURR } from '../../chains/chains.ts'
import type { HyperliquidLedger } from '../../chains/hyperliquid.ts'
import { ChainRefusal } from '../../chains/refusal.ts'
import { Refused, recordIn, type Service } from '../../service.ts'

type Answers = Readonly<Record<string, (user: string, question: Record<string, unknown>) => unknown>>

const answers = (ledger: HyperliquidLedger): Answers => ({
  userAbstraction: () => 'disabled',
  // The perps and spot accounts are separate balances in the ledger, both kept in units of 8
  // decimals.
  clearinghouseState: (user) => ({ withdrawable: fromUnits(ledger.accounts(user).perps, 8) }),
  spotClearinghouseState: (user) => ({
    balances: [{ coin: 'USDC', token: 0, total: fromUnits(ledger.accounts(user).spot, 8), hold: '0.0' }],
  }),
  userRole: (user) => ({ role: ledger.isOpen(user) ? 'user' : 'missing' }),
  userNonFundingLedgerUpdates: (user, { startTime }) => ledger.rowsOf(user, Number(startTime)),
  // The numbers in `tokens` of the pair refer to `index`, so [1, 0] is PURR priced in USDC. PURR
  // has 5 decimals here and 13 more on the EVM side, 18 in all.
  spotMeta: () => ({
    tokens: [
      { name: 'USDC', index: 0, weiDecimals: 8, evmContract: null, fullName: null },
      {
        name: 'PURR',
        index: 1,
        weiDecimals: 5,
        evmContract: { address: PURR, evm_extra_wei_decimals: 13 },
        fullName: null,
      },
    ],
    universe: [{ name: 'PURR/USDC', tokens: [1, 0], index: 0, isCanonical: true }],
  }),
  allMids: () => ({ 'PURR/USDC': '0.2' }),
})

export const hyperliquid: Service = {
  names: ['hyperliquid'],
  hosts: (at) => ({ hyperliquid: at('hyperliquid') }),
  routes: ({ chains: { hyperliquid } }) => {
    const info = answers(hyperliquid)
    return {
      'POST /info': async (call) => {
        const question = await recordIn(call)
        const answer = info[String(question.type)]
        if (!answer) throw new Refused(422, 'Failed to deserialize the JSON body into the target type')
        return answer(String(question.user), question)
      },
      'POST /exchange': async (call) => {
        // The cast checks nothing: the body is only known to be a record, and the ledger receives
        // it as it came.
        const signed = (await recordIn(call)) as unknown as SignedAction
        try {
          hyperliquid.accept(signed)
          return { status: 'ok', response: { type: 'default' } }
        } catch (error) {
          // Other errors are thrown on, so that only the ledger's own refusals read as the
          // exchange's answer.
          if (error instanceof ChainRefusal) return { status: 'err', response: error.message }
          throw error
        }
      },
    }
  },
}
