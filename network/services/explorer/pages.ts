// What the explorer shows to people: the newest blocks, a transaction, an address.
import { now } from '#common/clock.ts'
import { formatBsv } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { addressOfHash, hashOfAddress } from '../../ledger/address.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import { payeesOf } from '../../ledger/payees.ts'
import type { Output, Tx } from '../../ledger/records.ts'
import type { Routes } from '../../service.ts'
import { standInPage } from '../stand-in.ts'
import { balanceOf, historyOf } from './sight.ts'

/**
 * The limit for each list on a page, not for the page as a whole.
 */
const MOST = 40
const ABOUT = 'whatsonchain.com, which shows every block, transaction and address'

const link = (path: string, text: string) => `<a href="/explorer/${path}"><code>${text}</code></a>`
/**
 * Rows are markup already and go in as they are. An empty list gives no heading either.
 */
const list = (name: string, rows: readonly string[]) =>
  rows.length > 0 ? `<h2>${name}</h2><ul>${rows.map((row) => `<li>${row}</li>`).join('')}</ul>` : ''
/**
 * The sum covers all outputs, so it includes any change that went back to the sender.
 */
const txRow = (tx: Tx) => `${link(`tx/${tx.txid}`, shortMiddle(tx.txid, 10))}<b>${bsv(tx.outputs)}</b>`
/**
 * Adds up whole satoshis and formats only the total, so no fractions are summed.
 */
const bsv = (outputs: readonly Output[]) => `${formatBsv(outputs.reduce((sum, { satoshis }) => sum + satoshis, 0))} BSV`

export function pageRoutes(ledger: Ledger): Routes {
  // Only the first payee of a script is shown. An output that pays no address is listed as words.
  const outputRow = (output: Output) => {
    const [payee] = payeesOf(output.script)
    const address = payee && addressOfHash(payee.hash, ledger.chain)
    return `${address ? link(`address/${address}`, address) : '<span>words on the chain</span>'}<b>${bsv([output])}</b>`
  }
  const home = () => {
    const { height } = ledger.tip
    // Heights start at 0, so a tip at height 3 means four blocks. At most ten are read, from the
    // tip down.
    const blocks = Array.from({ length: Math.min(height + 1, 10) }, (_, at) => ledger.block(height - at))
    // Waiting transactions come first, then the blocks from newest to oldest, each from its last
    // transaction to its first. The copy matters: reverse works in place and would turn round the
    // block's own list.
    const newest = [...ledger.waiting, ...blocks.flatMap((block) => [...(block?.txs ?? [])].reverse())]
    const body = `<p>The chain has ${groupDigits(height + 1)} blocks.</p>`
    return standInPage({
      title: 'Explorer',
      about: ABOUT,
      body: body + list('Newest transactions', newest.slice(0, MOST).map(txRow)),
    })
  }
  // The start page answers with and without the slash. The other two return nothing for an unknown
  // transaction or a bad address.
  return {
    'GET ': home,
    'GET /': home,
    'GET /tx/:txid': ({ part }) => {
      const tx = ledger.tx(part('txid'))
      if (!tx) return
      const place = tx.block ? `In block ${groupDigits(tx.block.height)}.` : 'It waits for a block.'
      return standInPage({
        title: 'Transaction',
        about: ABOUT,
        body: `<code>${tx.txid}</code><p>${place}</p>${list('From', tx.spends.slice(0, MOST).map(outputRow))}${list('To', tx.outputs.slice(0, MOST).map(outputRow))}`,
      })
    },
    'GET /address/:address': ({ part }) => {
      const hash = hashOfAddress(part('address'), ledger.chain)
      if (!hash) return
      // The page looks at the present moment and heeds no lag fault, unlike the address routes for
      // programs.
      const sight = { ledger, until: now() }
      // The page shows one sum: 3 confirmed and 2 waiting satoshis count as 5.
      const { confirmed, unconfirmed } = balanceOf(hash, sight)
      return standInPage({
        title: 'Address',
        about: ABOUT,
        body: `<code>${addressOfHash(hash, ledger.chain)}</code><p>It holds ${formatBsv(confirmed + unconfirmed)} BSV.</p>${list('Transactions', historyOf(hash, sight).slice(0, MOST).map(txRow))}`,
      })
    },
  }
}
