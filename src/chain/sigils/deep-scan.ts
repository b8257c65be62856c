// Finds Sigils even if no index lists them, by reading the transactions of an address.
import { bulkTransactions, type DecodedTransaction, fullHistory, isStillHeld } from './explorer.ts'
import { parseSigilScript, type SigilScript } from './script.ts'

const TRANSACTIONS_MAX = 20_000
const AT_ONCE = 100
const SIGIL_MIN_HEX_DIGITS = 160

export interface SigilFinding extends SigilScript {
  readonly txid: string
  readonly vout: number
  readonly outpoint: string
  readonly satoshis: number
  /** 0 when unknown. */
  readonly height: number
  readonly scriptHex: string
}

interface DeepScanOptions {
  readonly maxTransactions?: number
  readonly onProgress?: (read: number, total: number, found: number) => void
  /** false to return Sigils that have moved on, too. */
  readonly verifyCustody?: boolean
}

interface SigilScan {
  readonly findings: SigilFinding[]
  readonly transactionsRead: number
  /** Something could not be read, or the history may be longer than what was read. */
  readonly possiblyTruncated: boolean
}

const sigilsIn = ({ txid, outputs }: DecodedTransaction, height: number, owners: ReadonlySet<string>): SigilFinding[] =>
  outputs.flatMap(({ vout, satoshis, scriptHex }) => {
    const sigil = scriptHex.length >= SIGIL_MIN_HEX_DIGITS ? parseSigilScript(scriptHex) : null
    if (!sigil || !owners.has(sigil.ownerHash160)) return []
    return [{ txid, vout, outpoint: `${txid}_${vout}`, satoshis, height, scriptHex, ...sigil }]
  })

/**
 * Finds the Sigils in an address's history that one of the key hashes (hex, lower case) still holds. If the explorer
 * fails, this does not throw, but sets `possiblyTruncated`.
 */
export async function deepScanAddress(
  address: string,
  ownerHashes: ReadonlySet<string>,
  { maxTransactions = TRANSACTIONS_MAX, onProgress, verifyCustody = true }: DeepScanOptions = {},
): Promise<SigilScan> {
  const history = await fullHistory(address)
  const entries = history.entries.slice(0, maxTransactions)
  let possiblyTruncated = history.possiblyTruncated || entries.length < history.entries.length
  let transactionsRead = 0
  const found: SigilFinding[] = []
  for (let from = 0; from < entries.length; from += AT_ONCE) {
    const group = entries.slice(from, from + AT_ONCE)
    const transactions = await bulkTransactions(group.map(({ tx_hash }) => tx_hash))
    transactionsRead += transactions.size
    if (transactions.size < group.length) possiblyTruncated = true
    for (const { tx_hash, height = 0 } of group) {
      const transaction = transactions.get(tx_hash)
      if (transaction) found.push(...sigilsIn(transaction, height, ownerHashes))
    }
    onProgress?.(transactionsRead, entries.length, found.length)
  }
  if (!verifyCustody) return { findings: found, transactionsRead, possiblyTruncated }

  const findings: SigilFinding[] = []
  for (const finding of found) {
    const held = await isStillHeld(finding.scriptHex, finding.outpoint)
    if (held) findings.push(finding)
    if (held === null) possiblyTruncated = true
  }
  return { findings, transactionsRead, possiblyTruncated }
}
