/*
 * Turns permission grants into one readable line for each app. `appRows` takes the distinct
 * originators in order of first appearance and gives the grants of each to `detailsOf`, which
 * collects phrases and joins them with a dot.
 */
import { groupDigits } from '#common/texts/numbers.ts'
import type { PermissionGrant } from '#common/types/app-wallet.ts'

interface AppRow {
  originator: string
  /** What the app may do, in words. */
  details: string
}

/** One row for each app that was given access, in the order of the grants. */
export const appRows = (grants: readonly PermissionGrant[]): AppRow[] =>
  [...new Set(grants.map(({ originator }) => originator))].map((originator) => ({
    originator,
    details: detailsOf(grants.filter((grant) => grant.originator === originator)),
  }))

/**
 * Only the first phrase starts with a capital, so each later step checks whether `parts` is still
 * empty.
 */
function detailsOf(grants: readonly PermissionGrant[]): string {
  const trusted = grants.find(({ key }) => key === 'app:trusted')
  const lasting = new Set<PermissionGrant['action']>(['app', 'addresses', 'others'])
  const temporary = grants.filter(({ action }) => !lasting.has(action)).length
  const parts: string[] = []
  // A trusted app's temporary permissions are not counted in the text. A `remaining` of 0 is still
  // shown; only an undefined one drops the amount.
  if (trusted) {
    const { remaining } = trusted
    const left = remaining === undefined ? '' : `, ${groupDigits(remaining)} satoshis left to spend without asking`
    parts.push(`Always allowed${left}`)
  } else if (temporary > 0) {
    parts.push(`${temporary} temporary ${temporary === 1 ? 'permission' : 'permissions'}`)
  }
  if (grants.some(({ action }) => action === 'addresses'))
    parts.push(`${parts.length > 0 ? 'sees' : 'Sees'} your Solana and Ethereum addresses`)
  const others = grants.filter(({ action }) => action === 'others')
  const signsIn = ({ key }: PermissionGrant) => key.startsWith('others:sign:')
  // `every` is true for an empty list, so an app without `others` grants gets no phrase here.
  if (!others.every(signsIn))
    parts.push(`${parts.length > 0 ? 'opens' : 'Opens'} or deletes what other sites keep for you`)
  if (others.some(signsIn)) parts.push(`${parts.length > 0 ? 'signs' : 'Signs'} in as you where other sites do`)
  return parts.join(' · ')
}
