/*
 * Counts an address's transactions by collecting their txids, not by asking for a total. The
 * explorer is read first, in an unconfirmed part and a paged confirmed part. An error anywhere in
 * it discards what was collected and moves on to JungleBus, and a second error gives null.
 */
import { hosts } from '#common/hosts.ts'
import { parseJson, pick } from '#common/json.ts'
import { request } from '#common/request.ts'

/**
 * At 1000 rows a page, this ends the reading after 100,000 confirmed transactions, even if the
 * explorer keeps sending tokens.
 */
const PAGES_MAX = 100

async function jsonAt(url: string): Promise<unknown> {
  const answer = await request(url)
  if (!answer.ok) throw new TypeError(`${url} answered ${answer.status}.`)
  return parseJson(await answer.text())
}

function txidsIn(rows: unknown, field: string): string[] {
  // An empty list is a valid 0, but any other shape has to throw, or the next source would not be
  // asked.
  if (!Array.isArray(rows)) throw new TypeError('That is not a list of transactions.')
  // The services send either txids, or objects that contain them.
  return rows.map((row: unknown) => pick(row, field) ?? row).filter((txid) => typeof txid === 'string')
}

async function fromExplorer(address: string): Promise<string[]> {
  const at = `${hosts.explorer}/v1/bsv/main/address/${address}`
  const txids = txidsIn(pick(await jsonAt(`${at}/unconfirmed/history`), 'result'), 'tx_hash')
  let more = ''
  for (let page = 0; page < PAGES_MAX; page++) {
    const answer = await jsonAt(`${at}/confirmed/history?limit=1000${more}`)
    txids.push(...txidsIn(pick(answer, 'result'), 'tx_hash'))
    const token = pick(answer, 'nextPageToken')
    if (!token) break
    more = `&token=${encodeURIComponent(String(token))}`
  }
  return txids
}

const fromJungleBus = async (address: string): Promise<string[]> =>
  txidsIn(await jsonAt(`${hosts.jungleBus}/v1/address/get/${address}`), 'transaction_id')

/** Returns how many transactions an address has had; null if that can't be read. */
export async function addressTxCount(address: string): Promise<number | null> {
  const asked = encodeURIComponent(address)
  const txids = await fromExplorer(asked)
    .catch(() => fromJungleBus(asked))
    .catch(() => null)
  // A transaction that is mined between the two explorer requests can be in both histories, so
  // txids are counted once.
  return txids && new Set(txids).size
}
