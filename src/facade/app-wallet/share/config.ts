// The reader's list of sites that take a share on top of the payments made there.

import { hashOfAddress } from '#chain/keys/address.ts'
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { now, within } from '#common/clock.ts'
import { listIn, pick } from '#common/json.ts'
import type { Request } from '#common/request.ts'
import { fetchReaderJson } from '#reader/reader.ts'
import { cleanText } from '../clean-text.ts'

/** Hundredths of a percent. */
export const SHARE_CAP_BPS = 1_000
const SMALLEST_OUTPUT = 100
const PAYEES_MAX = 8
const WHOLE_BPS = 10_000

const FRESH_MS = 600_000
const USABLE_MS = 6 * 3_600_000
const PAUSE_AFTER_FAILURE_MS = 60_000
const PATIENCE_MS = 4_000

export interface RadiusConfig {
  cap_bps: number
  /** Addresses. A wallet that has one of these pays no share. */
  exempt: string[]
  builds: RadiusBuild[]
  at: number
}

/** A site that takes a share. */
export interface RadiusBuild {
  site: string
  name: string
  /** The txid of the site's listing, or "". */
  listing: string
  /** What kind of site it is. */
  build: string
  share_bps: number
  split: RadiusSplit[]
  /** The address that gets the parts of people without an address; null if nobody gets them. */
  fallback: string | null
  min_output_sats: number
  /** If false, this is a test: the share is shown, but not paid. */
  live: boolean
}

interface RadiusSplit {
  to: string
  bps: number
  address: string | null
  label: string
}

/** The trimmed address, or null if the text is not one. */
export function checkedAddress(value: unknown): string | null {
  const text = typeof value === 'string' ? value.trim() : ''
  return looksLikeAddress(text) && hashOfAddress(text) ? text : null
}

/** The host in the name or address of a site, without a port; "" when there is none. */
export function siteHost(text: unknown): string {
  const site = typeof text === 'string' ? text.trim().toLowerCase() : ''
  const url = /^[a-z][a-z0-9+.-]*:\/\//.test(site) && URL.canParse(site) ? new URL(site).hostname : site
  const host = url
    .replace(/^[a-z][a-z0-9+.-]*:\/\//, '')
    .replace(/[/?#].*$/s, '')
    .replace(/:\d*$/, '')
  return /^[a-z0-9.-]{1,253}$/.test(host) ? host : ''
}

const atLeastOne = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 1

export function parseRadiusConfig(answer: unknown, at: number): RadiusConfig | null {
  if (typeof answer !== 'object' || answer === null) return null
  const cap = pick(answer, 'cap_bps')
  return {
    cap_bps: atLeastOne(cap) ? Math.min(cap, SHARE_CAP_BPS) : SHARE_CAP_BPS,
    exempt: listIn(pick(answer, 'exempt')).filter(looksLikeAddress),
    builds: listIn(pick(answer, 'builds')).flatMap((build) => readBuild(build) ?? []),
    at,
  }
}

function readBuild(raw: unknown): RadiusBuild | null {
  const site = siteHost(pick(raw, 'site'))
  const share = pick(raw, 'share_bps')
  const entries = listIn(pick(raw, 'split'))
  const split = entries.flatMap((entry) => readSplit(entry) ?? [])
  const isWhole = split.length > 0 && split.length === entries.length && split.length <= PAYEES_MAX
  if (!site || !atLeastOne(share) || !isWhole) return null
  const listing = pick(raw, 'listing')
  const smallest = pick(raw, 'min_output_sats')
  return {
    site,
    name: cleanText(pick(raw, 'name'), 40) || site,
    listing: typeof listing === 'string' && /^[0-9a-f]{64}$/.test(listing) ? listing : '',
    build: cleanText(pick(raw, 'build'), 20) || 'custom',
    share_bps: share,
    split,
    fallback: checkedAddress(pick(raw, 'fallback')),
    min_output_sats: atLeastOne(smallest) ? smallest : SMALLEST_OUTPUT,
    live: pick(raw, 'live') === true,
  }
}

function readSplit(raw: unknown): RadiusSplit | null {
  const bps = pick(raw, 'bps')
  if (!atLeastOne(bps) || bps > WHOLE_BPS) return null
  const to = cleanText(pick(raw, 'to'), 40)
  return { to, bps, address: checkedAddress(pick(raw, 'address')), label: cleanText(pick(raw, 'label'), 60) || to }
}

let kept: RadiusConfig | null = null
let asking: Promise<RadiusConfig | null> | null = null
let failedAt = 0

/**
 * What the reader publishes, or null if that could not be read in the last six hours. A payment waits for the answer
 * for four seconds at most.
 */
export async function loadRadiusConfig(
  fetcher?: Request,
  time = now(),
  wait = PATIENCE_MS,
): Promise<RadiusConfig | null> {
  const usable = (config: RadiusConfig | null) => (config && time - config.at < USABLE_MS ? config : null)
  if (kept && time - kept.at < FRESH_MS) return kept
  if (!asking && time - failedAt < PAUSE_AFTER_FAILURE_MS) return usable(kept)
  asking ??= ask(fetcher).finally(() => {
    asking = null
  })
  // If the reader takes too long, use what was kept before.
  return usable((await within(wait, asking, null)) ?? kept)
}

async function ask(fetcher?: Request): Promise<RadiusConfig | null> {
  const answer = await fetchReaderJson('/api/radius', undefined, fetcher).catch(() => null)
  const config = parseRadiusConfig(answer, now())
  if (config) kept = config
  else failedAt = now()
  return kept
}
