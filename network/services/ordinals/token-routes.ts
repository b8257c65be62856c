/*
 * Answers questions about tokens by joining three views of an output: what its script says,
 * whether the ledger's history bears that out, and whether the index was paid to confirm it. Each
 * handler first fixes a sight, then picks outputs by address, token or outpoint, and turns them
 * into rows. The status comes from a function made per request, which remembers the confirmed
 * outputs of the tokens it has met. Between requests only the set of tokens asked for before is
 * kept, and it changes a later answer.
 */
import { toBase64 } from '#common/bytes.ts'
import type { Output, Tx } from '../../ledger/records.ts'
import type { Call, Routes } from '../../service.ts'
import { carried } from './carried.ts'
import { isSeen, outpointOf, readBy, type Sight, spendOf, tokenFacts, unspentAt } from './rows.ts'
import { confirmedOutputs, deployOf, fundAddressOf, outputsOf, tokenHeldIn } from './tokens.ts'

/**
 * Tokens that were asked for before. The first answer about a token lacks the address to which its indexing is paid, so
 * callers have to ask again.
 */
const askedFor = new WeakSet<Tx>()

const VALID = 1
/**
 * The amount is validly held, but the payments so far do not reach this output.
 */
const PENDING = 0
const INVALID = -1

/** Returns a function that tells an output's status. It counts the outputs of each token only once. */
function statuses(sight: Sight): (output: Output) => number {
  // This lives only as long as one request, since a new payment can confirm more outputs.
  const confirmed = new Map<string, Set<Output>>()
  return (output) => {
    const id = tokenHeldIn(output)?.id
    // No valid holding: the script has no token, burns it, or belongs to a transaction that sends
    // more of it than came in.
    if (!id) return INVALID
    const outputs = confirmed.get(id) ?? confirmedOutputs(sight.ledger, id)
    confirmed.set(id, outputs)
    return outputs.has(output) ? VALID : PENDING
  }
}

/**
 * Outputs whose token does not count are skipped before the sum, so whatever is not VALID here is
 * pending.
 */
function balancesOf(address: string, sight: Sight): object[] {
  const statusOf = statuses(sight)
  const sums = new Map<string, { confirmed: bigint; pending: bigint }>()
  for (const output of unspentAt(address, sight)) {
    const token = tokenHeldIn(output)
    if (!token) continue
    const sum = sums.get(token.id) ?? { confirmed: 0n, pending: 0n }
    sum[statusOf(output) === VALID ? 'confirmed' : 'pending'] += token.amt
    sums.set(token.id, sum)
  }
  // The sums are bigints, which JSON cannot write, so they go out as strings.
  return [...sums].map(([id, { confirmed, pending }]) => ({
    ...tokenFacts(sight.ledger, id),
    all: { confirmed: String(confirmed), pending: String(pending) },
  }))
}

/** How much of a token an output holds, and its price if it is for sale. */
function tokenRow(output: Output, sight: Sight) {
  // Read through the sight, so an index that cannot read the newer lock shows such an output as
  // not for sale.
  const { token, price, owner } = readBy(sight, output)
  const facts = tokenFacts(sight.ledger, token?.id ?? '')
  // `pricePer` is for one whole token, not its smallest unit: price 500, 2 decimals and amount
  // 1000 give 500 * 100 / 1000 = 50.
  return {
    ...facts,
    txid: output.tx.txid,
    vout: output.vout,
    outpoint: outpointOf(output),
    amt: token?.amt,
    listing: price !== null,
    spend: spendOf(output, sight),
    owner,
    ...(price !== null && {
      price,
      pricePer: (price * 10 ** facts.dec) / Number(token?.amt),
      script: toBase64(output.script),
    }),
  }
}

/** What the index knows of tokens: balances, single outputs, the market. */
export function tokenRoutes(sightOf: (call: Call) => Sight): Routes {
  return {
    'GET /bsv20/market': (call) => {
      const sight = sightOf(call)
      const id = call.query.get('id') ?? ''
      const listed = outputsOf(sight.ledger, id).filter(
        (output) => isSeen(output, sight) && !spendOf(output, sight) && readBy(sight, output).price !== null,
      )
      const rows = listed.map((output) => tokenRow(output, sight))
      rows.sort((a, b) => (a.pricePer ?? 0) - (b.pricePer ?? 0))
      // The limit is cut after the reversal, so `desc` keeps the dearest rows rather than the
      // cheapest ones turned round.
      return (call.query.get('dir') === 'desc' ? rows.reverse() : rows).slice(0, Number(call.query.get('limit') ?? 100))
    },
    'GET /bsv20/id/:id': (call) => {
      const sight = sightOf(call)
      const deploy = deployOf(sight.ledger, call.part('id'))
      if (!deploy || !isSeen(deploy, sight)) return undefined
      // Built again from the output, because the fund address is a hash of this text: an id asked
      // for with a dot must lead to the same address.
      const id = outpointOf(deploy)
      // Must be read before the next line adds the token, or the first answer would already have
      // the address.
      const isReady = askedFor.has(deploy.tx)
      askedFor.add(deploy.tx)
      return {
        ...tokenFacts(sight.ledger, id),
        amt: carried(deploy).token?.amt,
        ...(isReady && { fundAddress: fundAddressOf(id) }),
      }
    },
    'GET /bsv20/outpoint/:outpoint': (call) => {
      const sight = sightOf(call)
      const [txid = '', vout] = call.part('outpoint').split(/[_.]/)
      const output = sight.ledger.tx(txid)?.outputs[Number(vout)]
      // Asks only whether the script has a token, so one that does not count still gets a row,
      // with status -1.
      if (!output || !isSeen(output, sight) || !carried(output).token) return undefined
      return { ...tokenRow(output, sight), status: statuses(sight)(output) }
    },
    'GET /bsv20/:address/balance': (call) => balancesOf(call.part('address'), sightOf(call)),
    'GET /bsv20/:address/id/:id': (call) => {
      const sight = sightOf(call)
      const isPendingAsked = call.query.get('includePending') === 'true'
      const from = Number(call.query.get('offset') ?? 0)
      const statusOf = statuses(sight)
      // Invalid outputs are dropped even when pending ones are asked for. The slice comes last, so
      // offset and limit count only rows that passed.
      return unspentAt(call.part('address'), sight)
        .filter((output) => carried(output).token?.id === call.part('id'))
        .map((output) => ({ ...tokenRow(output, sight), status: statusOf(output) }))
        .filter(({ status }) => status === VALID || (status === PENDING && isPendingAsked))
        .slice(from, from + Number(call.query.get('limit') ?? 100))
    },
  }
}
