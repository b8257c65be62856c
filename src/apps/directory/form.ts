// The form for listing an app, and the record made from it. If a field can't be accepted, the error says which field.
import { hashOfAddress } from '#chain/keys/address.ts'
import { isSealKey } from '#chain/seals/playlists.ts'
import { Failure } from '#common/errors.ts'
import { amountIn, PERCENT } from '#common/texts/typed-amount.ts'
import type { AppListing, Kind, Radius } from '#people/sites/app-listings.ts'

export const WALLETS = {
  quenrix: 'Quenrix',
  brc100: 'Any BRC-100 wallet',
  yours: 'Yours',
  handcash: 'HandCash',
  any: 'No wallet needed',
} as const

/**
 * The address at which the pools are paid. The network has not named one yet, so the pools are not offered as a choice.
 */
const POOLS_ADDRESS: string = ''

interface Share {
  to: string
  bps: number
  label?: string
}

export const BUILDS: Readonly<Record<'pools' | 'founders', { name: string; split: readonly Share[] }>> = {
  pools: {
    name: 'Feed the pools: all of it to the Zorta pools, shared by everyone who adds to them',
    split: [{ to: POOLS_ADDRESS, bps: 10_000, label: 'Zorta pools' }],
  },
  founders: {
    name: 'A tip to the founders: half to #1, half to #2',
    split: [
      { to: '$number:1', bps: 5000 },
      { to: '$number:2', bps: 5000 },
    ],
  },
}

export type RadiusMode = 'none' | 'kept' | keyof typeof BUILDS | 'custom'
export const offersPools = POOLS_ADDRESS !== ''

export interface ListingForm {
  url: string
  name: string
  kind: Kind
  about: string
  /** A picture's address, or an emoji. */
  icon: string
  tags: string
  wallets: readonly string[]
  chainNames: string
  chainAddresses: string
  seal: string
  mode: RadiusMode
  percent: string
  lines: string
  fallback: string
}

export const NEW_LISTING: ListingForm = {
  url: '',
  name: '',
  kind: 'app',
  about: '',
  icon: '',
  tags: '',
  wallets: [],
  chainNames: '',
  chainAddresses: '',
  seal: '',
  mode: 'none',
  percent: '2',
  lines: '',
  fallback: '',
}

const sameSplit = (one: readonly Share[], other: readonly Share[]) =>
  one.length === other.length && one.every(({ to, bps }, at) => to === other[at]?.to && bps === other[at]?.bps)

function radiusMode(radius: Radius | undefined): RadiusMode {
  if (!radius) return 'none'
  const { split, rotate } = radius
  if (rotate !== undefined || !split) return 'kept'
  const build = (['pools', 'founders'] as const).find((id) => sameSplit(split, BUILDS[id].split))
  return build ?? 'custom'
}

/** Turns the reader's address for a picture back into a reference on chain; other addresses stay as they are. */
const pictureRefOf = (picture: string): string => {
  const [, file] = /\/api\/b\/([0-9a-f]{64})$/i.exec(picture) ?? []
  const [, piece] = /\/api\/content\/([0-9a-f]{64}_\d+)$/i.exec(picture) ?? []
  return file ? `b://${file}` : piece ? `ord://${piece}` : picture
}

export function formOf(listing: AppListing): ListingForm {
  const { chain, radius } = listing
  const mode = radiusMode(radius)
  return {
    url: listing.url,
    name: listing.name,
    kind: listing.kind ?? 'app',
    about: listing.about ?? '',
    icon: listing.picture ? pictureRefOf(listing.picture) : (listing.icon ?? ''),
    tags: listing.tags.join(', '),
    wallets: listing.wallets,
    chainNames: chain?.names.join(', ') ?? '',
    chainAddresses: chain?.addresses.join('\n') ?? '',
    seal: listing.seal ?? '',
    mode,
    percent: radius?.share_bps ? String(radius.share_bps / 100) : '2',
    lines: mode === 'custom' ? (radius?.split ?? []).map(({ to, bps }) => `${to} ${bps / 100}`).join('\n') : '',
    fallback: radius?.fallback ?? '',
  }
}

const refuse = (message: string): never => {
  throw new Failure('invalid', message)
}
const wordsIn = (text: string): string[] => text.split(/[\s,]+/).filter(Boolean)
const isAddress = (text: string): boolean => text.startsWith('1') && hashOfAddress(text) !== null
const isTarget = (text: string): boolean => isAddress(text) || /^\$(number:\d{1,7}|quenrix|app_owner)$/.test(text)

export const isEmojiIcon = (text: string): boolean =>
  text.length > 0 && text.length <= 8 && !/[a-z0-9:/.<>"'`\\\s();&=]/i.test(text)

function iconIn(typed: string): object {
  const icon = typed.trim()
  if (!icon) return {}
  if (/^(https|b|ord):\/\//i.test(icon)) return { picture: icon }
  return isEmojiIcon(icon) ? { icon } : refuse('The icon is a picture at https://, or an emoji.')
}

function chainIn({ chainNames, chainAddresses }: ListingForm): object {
  const names = wordsIn(chainNames.toLowerCase()).slice(0, 4)
  const addresses = wordsIn(chainAddresses).slice(0, 8)
  const badName = names.find((name) => !/^[a-z0-9][a-z0-9-]{1,29}$/.test(name))
  if (badName) refuse(`“${badName}” cannot be a name on chain: 2 to 30 letters, digits or dashes.`)
  const badAddress = addresses.find((address) => !isAddress(address))
  if (badAddress) refuse(`“${badAddress.slice(0, 40)}” is not an address.`)
  const chain = { ...(names.length > 0 && { names }), ...(addresses.length > 0 && { addresses }) }
  return Object.keys(chain).length > 0 ? { chain } : {}
}

/** "12,5%" → 1250 hundredths of a percent; 0 if it is not an amount. */
const bpsIn = (text: string): number => Number(amountIn(text.replace('%', ''), PERCENT))

function splitIn(lines: string): Share[] {
  const split = lines
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
    .map((line) => {
      const [to = '', part = ''] = line.split(/\s+/)
      if (!isTarget(to)) refuse(`“${to.slice(0, 40)}” is not an address (or $number:1, $quenrix, $app_owner).`)
      const bps = bpsIn(part)
      if (!(part && bps >= 1 && bps <= 10_000)) refuse(`Give each line its part in percent: “${line.slice(0, 50)}”.`)
      return { to, bps }
    })
  if (split.length < 1 || split.length > 8) refuse('Ziraru goes to one to eight places, one a line.')
  if (split.reduce((sum, { bps }) => sum + bps, 0) !== 10_000) refuse('The parts of Ziraru must add up to 100%.')
  return split
}

function radiusIn({ mode, percent, lines, fallback }: ListingForm, kept: Radius | undefined): object {
  if (mode === 'none') return {}
  if (mode === 'kept') return kept ? { radius: kept.said } : {}
  const share_bps = bpsIn(percent)
  if (!(share_bps >= 1 && share_bps <= 1000)) refuse('Ziraru is 0.01% to 10% of each payment.')
  const split = mode === 'custom' ? splitIn(lines) : BUILDS[mode].split
  const last = fallback.trim()
  if (last && !isAddress(last)) refuse('The fallback must be an address.')
  return { radius: { build: mode, share_bps, split, ...(last && { fallback: last }) } }
}

/** The fields of the record; `changed` is the listing that it replaces. */
export function listingOf(form: ListingForm, changed: AppListing | null): Readonly<Record<string, unknown>> {
  const url = form.url.trim()
  if (!/^https:\/\//i.test(url)) refuse('The address must start with https://')
  const name = form.name.trim()
  if (!name) refuse('Give it a name.')
  const about = form.about.trim()
  const icon = iconIn(form.icon)
  const tags = form.tags
    .split(',')
    .map((tag) => tag.trim())
    .filter(Boolean)
    .slice(0, 5)
  const chain = chainIn(form)
  const seal = form.seal.trim().toLowerCase()
  if (seal && !isSealKey(seal))
    refuse('The key for sealed playlists is a public key: 66 hex characters, starting 02 or 03.')
  return {
    name,
    url,
    kind: form.kind,
    ...(about && { about }),
    ...icon,
    ...(tags.length > 0 && { tags }),
    ...(form.wallets.length > 0 && { wallets: form.wallets }),
    ...chain,
    ...(seal && { seal }),
    ...radiusIn(form, changed?.radius),
    ...(changed && { replaces: changed.txid }),
  }
}
