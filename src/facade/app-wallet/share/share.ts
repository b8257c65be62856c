// What a site's builders get on top of a payment made there.
import { addressOfP2pkh, p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { groupWhole } from '#common/texts/numbers.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { isOwnHost } from '../permissions/originators.ts'
import { type RadiusBuild, type RadiusConfig, SHARE_CAP_BPS, siteHost } from './config.ts'

interface RadiusShare {
  site: string
  build: RadiusBuild
  live: boolean
  /** The satoshis from which the share is worked out. */
  base: number
  bps: number
  sats: number
  /** Largest first. */
  shares: Payee[]
  /** The outputs to add to the payment; none for a test. */
  outputs: ScriptOutput[]
  /** For the question to the user. */
  text: string
}

interface Payee {
  address: string
  sats: number
  label: string
}

interface SharedPayment {
  originator: string
  outputs: readonly ScriptOutput[]
  /** Every address of the wallet. */
  mine: ReadonlySet<string>
  /** Milliseconds. */
  now?: number
}

/** The share of a payment, or null when there is none. */
export function radiusShare(config: RadiusConfig | null, payment: SharedPayment): RadiusShare | null {
  const site = siteHost(payment.originator)
  if (!config || !site || isOwnHost(payment.originator) || isOwnHost(site)) return null
  const build = buildOf(config, site)
  if (!build || config.exempt.some((address) => payment.mine.has(address))) return null

  const base = payment.outputs.reduce((sum, output) => sum + countedIn(output, payment.mine), 0)
  const bps = Math.min(build.share_bps, config.cap_bps, SHARE_CAP_BPS)
  const least = Math.max(1, build.min_output_sats)
  const share = Math.floor((base * bps) / 10_000)
  const payees = share < least ? [] : splitShare(share, build, least)
  const sats = payees.reduce((sum, payee) => sum + payee.sats, 0)
  if (sats < least || (payees[0]?.sats ?? 0) < least) return null

  const { live } = build
  const percent = `${(bps / 100).toFixed(bps % 100 === 0 ? 0 : bps % 10 === 0 ? 1 : 2)}%`
  const names = inWords(payees.map(({ label }) => label))
  const text = live
    ? `It includes Ziraru: ${percent} on top (${groupWhole(sats)} satoshis) for ${names}, which ${site} adds to every payment there.`
    : `${site} has Ziraru at ${percent} on top (${groupWhole(sats)} satoshis for ${names}). It is a test run, so nothing is added.`
  const outputs = live ? outputsFor(payees, build, { site, sats, t: timeOf(payment) }) : []
  return { site, build, live, base, bps, sats, shares: payees, outputs, text }
}

const timeOf = ({ now }: SharedPayment): number => (now === undefined ? unixNow() : Math.floor(now / 1000))

const buildOf = ({ builds }: RadiusConfig, site: string): RadiusBuild | undefined =>
  builds.find((build) => build.site === site) ??
  (site.startsWith('www.') ? builds.find((build) => build.site === site.slice(4)) : undefined)

/**
 * How many satoshis of an output count when the share is worked out: none for data, or for money that comes back to
 * the wallet.
 */
function countedIn({ lockingScript, satoshis }: ScriptOutput, mine: ReadonlySet<string>): number {
  const script = lockingScript.toLowerCase()
  if (script.startsWith('006a') || script.startsWith('6a')) return 0
  const address = script.length === 50 ? addressOfP2pkh(fromHex(script)) : null
  return address && mine.has(address) ? 0 : Math.max(0, Math.floor(satoshis) || 0)
}

/** Rounds down. Adds a tiny amount first, because a calculation can end just below the whole number that is meant. */
const whole = (part: number): number => Math.floor(part + 1e-9)

/**
 * Splits a share among those who get it: 1234 satoshis at 70 % and 30 % become 864 and 370. The largest part gets what
 * rounding leaves over, and parts that are too small for an output.
 */
function splitShare(share: number, { split, fallback }: RadiusBuild, least: number): Payee[] {
  const all = split.reduce((sum, { bps }) => sum + bps, 0)
  const parts = new Map<string, { part: number; labels: string[] }>()
  for (const { address, bps, label } of split) {
    const to = address ?? fallback
    if (!to) continue
    const { part, labels } = parts.get(to) ?? { part: 0, labels: [] }
    const named = address ? label : "the app's fallback"
    parts.set(to, { part: part + (share * bps) / all, labels: [...new Set([...labels, named])] })
  }
  const sorted = [...parts].sort(([, a], [, b]) => b.part - a.part)
  const payees = sorted.map(([address, { part, labels }]) => ({ address, sats: whole(part), labels }))
  const [first, ...others] = payees
  if (!first) return []
  const total = whole(sorted.reduce((sum, [, { part }]) => sum + part, 0))
  first.sats = total - others.reduce((sum, { sats }) => sum + sats, 0)
  const large = others.filter(({ sats }) => sats >= least)
  for (const small of others.filter(({ sats }) => sats < least).reverse()) {
    first.sats += small.sats
    first.labels = [...new Set([...first.labels, ...small.labels])]
  }
  return [first, ...large].map(({ address, sats, labels }) => ({ address, sats, label: inWords(labels) }))
}

const inWords = (names: readonly string[]): string =>
  names.length < 2 ? (names[0] ?? '') : `${names.slice(0, -1).join(', ')} and ${names.at(-1)}`

function outputsFor(
  payees: readonly Payee[],
  { listing, build }: RadiusBuild,
  { site, sats, t }: { site: string; sats: number; t: number },
): ScriptOutput[] {
  const record = { p: 'morvik-radius', t, app: 'quenrix', site, ...(listing && { listing }), build, sats }
  return [
    ...payees.map((payee) => ({ lockingScript: toHex(p2pkhScript(payee.address)), satoshis: payee.sats })),
    { lockingScript: recordScript('morvik-radius', record), satoshis: 0 },
  ]
}
