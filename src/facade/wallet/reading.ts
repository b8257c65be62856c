// What the wallet holds, and reading that from the chain again.
import { describeRecord } from '#chain/scripts/activity/describe-record.ts'
import { MAILBOX_AD_KIND } from '#chain/scripts/records/mailbox-ad.ts'
import { now } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import type { ActivityEntry, ActivityPage } from '#common/types/activity.ts'
import type { WithState } from '#common/types/facade.ts'
import type {
  ActivityOptions,
  AddressExplained,
  DeepScan,
  RefreshOptions,
  RunToken,
} from '#common/types/facade-wallet.ts'
import type { ReadingStatus } from '#common/types/reading.ts'
import type { Piece, ReadProgress, RefreshReport, UnknownOutput, WalletState } from '#common/types/wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { changesOf } from '../changes.ts'
import { tellProgress } from '../progress.ts'
import { countFirst, readBehind, reportRead, startAutoRefresh } from '../reading/auto-refresh.ts'
import { readingTracker } from '../reading/reading.ts'
import { hasNews, noteBackgroundError, saveQuietly, saveSoon } from '../saving.ts'
import { requireWallet, stillOpen } from '../session.ts'
import { payeeOf } from './payees.ts'
import { saveFound } from './save-or-undo.ts'
import { withState } from './with-state.ts'

const LINES_ON_A_PAGE = 50
const PIECES_ON_A_PAGE = 2_000
const SUMMARY_EVERY_MS = 900_000
const MISSING_SLACK_SATS = 1_000

export const state = async (): Promise<WalletState> => requireWallet().state()

export const readingNow = async (): Promise<ReadingStatus | null> => readingTracker.current()

export const feeRate = async (): Promise<number> => requireWallet().feePerKb()

/** The latest lines of the activity. Without `sourceIds`, those of all wallets. */
export const activity = async (sourceIds?: string[] | null, count?: number): Promise<ActivityEntry[]> =>
  requireWallet().activity(sourceIds, count)

export const activityPage = async (
  sourceIds?: string[] | null,
  { limit, before, settle }: ActivityOptions = {},
): Promise<ActivityPage> => {
  const engine = requireWallet()
  const outlines = engine.woc.outlines.size
  const page = await engine.activityPage(sourceIds, {
    limit: Number(limit) || LINES_ON_A_PAGE,
    before: before ? String(before) : null,
    settle: settle === true,
  })
  // Otherwise, the next unlock might fetch a file of many megabytes again.
  if (engine.woc.outlines.size > outlines && stillOpen(engine)) saveSoon('reading a large file')
  if (!before) await countFirst(engine, page.entries)
  return { ...page, entries: page.entries.map(withPurpose).map(withPerson) }
}

/**
 * Describes the payment for the mailbox's advertisement, even before the chain lists it. The wallet makes this payment
 * by itself, so that payers find the mailbox.
 */
function withPurpose(entry: ActivityEntry): ActivityEntry {
  if (entry.txid !== requireWallet().mailboxAd()?.txid) return entry
  const { what, detail } = describeRecord({ tag: MAILBOX_AD_KIND, record: null, author: null }, true)
  return { ...entry, what, ...(detail && { detail }) }
}

/** Names whom a payment went to or came from, or what it bought: the chain only has addresses and ids. */
function withPerson(entry: ActivityEntry): ActivityEntry {
  if (entry.parts) return { ...entry, parts: entry.parts.map(withPerson) }
  const kept = payeeOf(entry.txid)
  if (kept?.name && entry.group === 'record' && !entry.detail) return { ...entry, detail: kept.name }
  const who = entry.group === 'money' ? kept : null
  if (!who || (entry.kind !== 'sent' && entry.kind !== 'received')) return entry
  // Without a record on the chain, the line would only name whoever runs the network.
  if (who.bought) {
    const { detail: _, ...line } = entry
    return { ...line, what: `Paid for ${who.name}` }
  }
  const { name, address } = who
  const detail = name && { detail: `${entry.kind === 'sent' ? 'to' : 'from'} ${name}` }
  return { ...entry, who: { name, address }, ...detail }
}

export const ordinalsPage = async (collection: string, offset?: number, limit?: number): Promise<Piece[]> =>
  requireWallet().ordinalsPage(String(collection ?? ''), Number(offset) || 0, Number(limit) || PIECES_ON_A_PAGE)

export const explainAddress = async (address: string): Promise<AddressExplained> =>
  requireWallet().explainAddress(address)

/** Tries to find out what some of the unknown outputs are. */
export async function identifyUnknown(count?: number): Promise<UnknownOutput[]> {
  const looked = await requireWallet().identifyUnknown(count)
  await saveFound()
  return looked
}

export const runTokens = async (): Promise<RunToken[]> => requireWallet().runTokens()

export const stuck = async () => requireWallet().stuckTransactions()

/**
 * Reads the given wallets from the chain. Without `sourceIds`, reads all of them, and resolves once the money is read:
 * the assets come later, with "quenrix:wallet-changed".
 */
export async function refresh(
  sourceIds?: string[],
  { pressed, coins, delivered }: RefreshOptions = {},
): Promise<WalletState> {
  const engine = requireWallet()
  if (delivered) engine.touched.set(delivered, now())
  startAutoRefresh()
  const job = readingTracker.track(pressed === true ? 'resync' : 'refresh')
  const tellStep = (step: ReadProgress) => {
    job.progress(step)
    tellProgress(step)
  }
  const options = { ...readBehind(engine), full: true, coins: coins === 'all' ? 'all' : 'moved' } as const
  try {
    await engine.refresh(tellStep, sourceIds, options)
  } catch (error) {
    window.reportToLog?.('refresh failed', messageOf(error))
    noteBackgroundError('refresh', error)
    throw error
  } finally {
    job.end()
  }
  if (engine.lastRefreshReport) reportRefresh(engine.lastRefreshReport)
  if (hasNews(engine.export())) await saveQuietly('refresh')
  void findTestCoins(engine)
  return engine.state()
}

/** Looks for coins of the test network. Nobody waits for this, and nobody is told if it fails. */
const findTestCoins = (engine: MasterWallet): Promise<void> =>
  engine.findTestCoins({ onUpdate: changesOf(engine) }).then(
    () => (stillOpen(engine) ? saveSoon('test coins') : undefined),
    () => {},
  )

/** Searches the transactions of the wallets for Sigils that the indexer missed. */
export async function deepScan(sourceIds?: string[]): Promise<WithState<DeepScan>> {
  const engine = requireWallet()
  const result = await engine.deepScan(Array.isArray(sourceIds) ? sourceIds : undefined, (message, found) =>
    tellProgress({ phase: 'assets', templateId: '', scanned: found, found, message }),
  )
  await saveFound()
  return withState(engine, result)
}

let reportedAt = 0

/** Reports a read to the log: at once if something did not add up, otherwise every quarter of an hour at most. */
function reportRefresh(report: RefreshReport): void {
  const off = report.missingSats > MISSING_SLACK_SATS || report.chainFailures > 0 || report.receiveKnown === false
  if (!off && now() - reportedAt <= SUMMARY_EVERY_MS) return
  reportedAt = now()
  void reportRead(off ? 'refresh: something is off' : 'refresh: summary', report)
}
