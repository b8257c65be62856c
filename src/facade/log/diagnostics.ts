// A report for people who look for a fault: the device's storage, the services that the wallet needs, and what it
// holds.
import { deadline, now } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { APP_VERSION } from '#common/version.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { dataFiles, phone } from '#phone/phone.ts'
import { background } from '../saving.ts'
import { session } from '../session.ts'
import { openVaultFile } from '../vault/open-file.ts'
import { FILE_COST } from '../vault/sealing/password-key.ts'

/**
 * Builds a text report by running its probes one after another, from the device's storage through
 * the outside services to the wallet in memory. `check` turns a probe's result or its failure into
 * one line, so a broken service does not cost the rest of the report. The wallet part runs outside
 * `check` and turns failed address lookups into lines itself. Each request gets its own deadline
 * of this length.
 */
const PATIENCE_MS = 20_000
/** This address has had outputs since the first block. */
const KNOWN_ADDRESS = '1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa'
/**
 * Each address costs two requests, so the wallet part sends six at the most, however many
 * addresses are on the scan list.
 */
const ADDRESSES_ASKED = 3

/** Returns the report as text, one finding in each line. */
export async function diagnostics(): Promise<string> {
  const lines = [
    `Quenrix mobile ${APP_VERSION} · ${navigator.userAgent.slice(0, 80)}`,
    `Native HTTP: ${phone.webRequests ? 'on' : 'unknown'}`,
    await check('storage', probeStorage),
    await check('vault file', describeVaultFile),
  ]
  // Asked in turn, so the lines keep the order of the table, and the waiting times add up.
  for (const [name, address, say] of SERVICES) lines.push(await check(name, () => askService(address(), say)))
  lines.push(...(session.engine ? await describeWallet(session.engine) : ['wallet: locked']))
  const { lastError } = background
  if (lastError) {
    const time = new Date(lastError.at).toLocaleTimeString()
    lines.push(`last background error (${time}) in ${lastError.where}: ${lastError.message}`)
  }
  // `check` gives null for a vault file that does not exist; such entries must go before joining,
  // or they would leave empty lines.
  return lines.filter((line) => line !== null).join('\n')
}

interface Finding {
  ok: boolean
  detail: string
}

/** Runs a check, and returns its line; null if it has nothing to say. */
async function check(name: string, probe: () => Promise<Finding | null>): Promise<string | null> {
  // A rejected probe becomes a finding that is not ok, with the error's message as its detail.
  const finding = await probe().catch((error: unknown) => ({ ok: false, detail: messageOf(error) }))
  return finding && `${finding.ok ? 'OK ' : 'FAIL'} ${name}: ${finding.detail}`
}

async function probeStorage(): Promise<Finding> {
  // The time makes the text differ between runs, so a file left by an earlier report cannot pass
  // for this write.
  const text = `probe-${now()}`
  await dataFiles.write('probe.txt', text)
  const ok = (await dataFiles.read('probe.txt')) === text
  return { ok, detail: ok ? 'write/read ok' : 'read back different data' }
}

async function describeVaultFile(): Promise<Finding | null> {
  const file = await openVaultFile().catch((error: unknown) => {
    // Turn the whole error into text: its kind says more than its message alone.
    throw new Error(String(error))
  })
  // Without a file the falsy value goes through `check`, and the report has no such line. A file
  // that names no cost of its own is shown with `FILE_COST`.
  return (
    file && {
      ok: true,
      detail: `${file.hint?.sourceCount ?? 0} wallet(s) on disk, kdf N=${file.kdf?.N ?? FILE_COST}`,
    }
  )
}

const unspentAtExplorer = (address: string) => `${hosts.explorer}/v1/bsv/main/address/${address}/unspent/all`
const unspentAtIndexer = (address: string, limit: number) =>
  `${hosts.ordinals}/txos/address/${address}/unspent?limit=${limit}`

/**
 * Keeps an empty list, which gives 0, apart from an answer that is no list at all, which gives
 * "?".
 */
const count = (list: unknown): number | '?' => (Array.isArray(list) ? list.length : '?')

/**
 * The addresses are functions, so `hosts` is read when the report runs and not when this module
 * loads. Each `say` must cope with an answer of any shape, hence the "?" for missing values.
 */
const SERVICES: readonly (readonly [name: string, address: () => string, say: (answer: unknown) => string])[] = [
  [
    'WhatsOnChain',
    () => `${hosts.explorer}/v1/bsv/main/chain/info`,
    (answer) => `height ${pick(answer, 'blocks') ?? '?'}`,
  ],
  ['1Sat indexer', () => unspentAtIndexer(KNOWN_ADDRESS, 1), (answer) => `${count(answer)} row(s)`],
  [
    'ARC policy',
    () => `${hosts.arc}/v1/policy`,
    (answer) => {
      // An answer with `satoshis` 100 and `bytes` 1000 reads "100 sat/1000B"; without a
      // `miningFee` it reads "? sat/?B".
      const [satoshis, bytes] = ['satoshis', 'bytes'].map((name) => pick(answer, 'policy', 'miningFee', name) ?? '?')
      return `${satoshis} sat/${bytes}B`
    },
  ],
]

async function askService(address: string, say: (answer: unknown) => string): Promise<Finding> {
  const asked = now()
  const answer = await request(address, { signal: deadline(PATIENCE_MS) })
  // Taken before the body is read, so the figure leaves out the time that reading and parsing it
  // take.
  const ms = now() - asked
  // An error status with a JSON body still shows its status and time. If the body cannot be
  // parsed, the whole finding fails and `check` prints the parse error instead.
  return { ok: answer.ok, detail: `${answer.status} in ${ms}ms · ${say(await answer.json())}` }
}

async function describeWallet(engine: MasterWallet): Promise<string[]> {
  const identity = engine.identitySource()
  // Without an identity wallet the list is empty, so no lookup is made and the report goes
  // straight on to the state in memory.
  const addresses = identity?.keys.map(({ address }) => address) ?? []
  const lines = [`identity wallet: ${identity ? `${addresses.length} address(es) on the scan list` : 'none'}`]
  for (const address of addresses.slice(0, ADDRESSES_ASKED)) lines.push(await lookUp(address))

  // Read after the lookups have finished, so the counts are those at the end of the waiting, not
  // at its start.
  const { utxos, ordinals, sigils, unknown, shortfall, held } = engine.state()
  lines.push(
    `in memory now: ${utxos.length} coins, ${ordinals.length} ordinals, ${sigils.length} sigils, ${unknown.length} unidentified`,
    ...shortfall.map(({ address, missing }) => `short: ${address} by ${missing} sats${howRead(engine, address)}`),
    ...held.map(
      ({ address, sats, coins, m, n, mine }) =>
        `held: ${address} ${sats} sats in ${coins} coin(s), a ${m}-of-${n} lock with ${mine} of its keys in this wallet`,
    ),
    `last refresh: ${engine.lastRefresh ? new Date(engine.lastRefresh).toLocaleString() : 'never'}`,
  )
  return lines
}

async function lookUp(address: string): Promise<string> {
  const ask = async (url: string): Promise<unknown> => (await request(url, { signal: deadline(PATIENCE_MS) })).json()
  try {
    // Both services are asked at once. If either fails, the line reports only that failure, even
    // when the other has answered.
    const [explorer, indexer] = await Promise.all([ask(unspentAtExplorer(address)), ask(unspentAtIndexer(address, 50))])
    const inscribed = Array.isArray(indexer) ? indexer.filter(isInscribed).length : '?'
    // The list is taken from `result`, or from the answer itself if it has no such member.
    const unspent = count(pick(explorer, 'result') ?? explorer)
    return `  ${address}: WoC ${unspent} unspent · 1Sat ${count(indexer)} outputs (${inscribed} inscribed)`
  } catch (error) {
    return `  ${address}: lookup failed: ${messageOf(error)}`
  }
}

const isInscribed = (output: unknown): boolean =>
  Boolean(pick(output, 'origin', 'data', 'insc') ?? pick(output, 'data', 'insc'))

/** How the coins of an address were read last; empty if that was not noted. */
function howRead(engine: MasterWallet, address: string): string {
  const note = engine.coinReads.get(address)
  if (!note) return ''
  const { coins, pages, capped, spentInMempoolSats, spentInMempoolCoins, secondFound } = note
  // Only a missing `secondFound` reads "no answer"; a second read that found 0 is shown as 0.
  return (
    ` · ${coins} coins read in ${pages} page(s)${capped ? ', stopped at the last page' : ''}` +
    ` · ${spentInMempoolSats} sats in ${spentInMempoolCoins} coin(s) spent by something unconfirmed` +
    ` · the second read found ${secondFound ?? 'no answer'}`
  )
}
