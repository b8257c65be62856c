// Puts a page's request to the user, in the phone's own dialogs: no page can draw over them or press their buttons.
import { now, pause } from '#common/clock.ts'
import { formatBsv, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import type { PermissionAnswer, PermissionRequest } from '#common/types/app-wallet.ts'
import { phone } from '#phone/phone.ts'
import { knownPrice } from '#reader/known-price.ts'

const KEPT_ALLOWANCE = 100_000
/** A finger that taps twice must not answer the next dialog, too. */
const BETWEEN_DIALOGS_MS = 500
const HOUR = 60
const DAY = 1_440

interface Wording {
  title: string
  message: string
  /** The second question, which offers to remember a yes. Missing if a yes is remembered anyway. */
  keep?: { title: string; message: string; yes: string; minutes: number }
}

const revocable = 'You can revoke it in Settings → Connected applications.'

/**
 * Shortens a long host to its end, which says whose it is. The beginning can be whatever its owner likes:
 * "social.example.evil.example" belongs to evil.example.
 */
function shownHost(originator: string): string {
  const scheme = originator.startsWith('http://') ? 'http://' : ''
  const host = originator.slice(scheme.length)
  return scheme + (host.length > 40 ? `…${host.slice(-39)}` : host)
}

function wordingOf({ originator, action, title, reason, detail }: PermissionRequest): Wording {
  if (action === 'addresses')
    return {
      title: title ?? `${originator} wants your addresses on other chains`,
      message: [reason, detail].filter(Boolean).join('\n\n'),
    }
  if (action === 'guarded')
    return {
      title: title ? `${originator}: ${title}` : `${originator} wants a signature that can move your things`,
      message: `${reason}\n\n${detail ?? 'Deny it unless you are using that site right now and it is doing something you asked for.'}`,
      keep: {
        title: 'Keep allowing this key?',
        message: 'Allow this site to sign with this key for the next hour without asking again.',
        yes: 'For an hour',
        minutes: HOUR,
      },
    }
  if (action === 'others')
    return {
      title: originator,
      message: `${reason}\n\nIf you allow this, Quenrix remembers it for this site. ${revocable}`,
    }
  const spending = action === 'spending'
  return {
    title: originator,
    message: reason,
    keep: {
      title: 'Keep allowing this app?',
      message: spending
        ? `${sumLine(KEPT_ALLOWANCE)}Allow this app to spend up to 100,000 satoshis over the next hour without asking again. ${revocable}`
        : `Allow this for the next 24 hours without asking again. The app then also sees what you hold and what you paid. ${revocable}`,
      yes: 'Keep allowing',
      minutes: spending ? HOUR : DAY,
    },
  }
}

/** "$0.05 · 0.002 BSV", because most questions only name the sum in satoshis, which few people can read. */
function sumLine(amount = 0): string {
  if (!(amount > 0)) return ''
  const usd = knownPrice()
  return `${usd === null ? '' : `${formatUsd((amount / SATS_PER_BSV) * usd)} · `}${formatBsv(amount)} BSV\n\n`
}

let answeredAt = 0

async function confirm(question: Parameters<typeof phone.dialogs.confirm>[0], isThere: () => boolean) {
  if (Math.abs(now() - answeredAt) < BETWEEN_DIALOGS_MS) await pause(BETWEEN_DIALOGS_MS)
  if (!isThere()) return null
  try {
    return await phone.dialogs.confirm(question)
  } finally {
    answeredAt = now()
  }
}

/**
 * Asks the user, and then offers to remember a yes. Neither question appears once the page that asked is gone
 * (`isThere`). Returns null if that page was gone before the user said yes.
 */
export async function permissionPrompt(
  request: PermissionRequest,
  isThere = () => true,
): Promise<PermissionAnswer | null> {
  const { title, message, keep } = wordingOf(request)
  const plain = (text: string) => text.replaceAll(request.originator, shownHost(request.originator))
  const asked = `${request.action === 'spending' ? sumLine(request.amount) : ''}${plain(message)}`
  const said = await confirm({ title: plain(title), message: asked, yes: 'Allow', no: 'Deny' }, isThere)
  if (said === false) return { approved: false }
  if (said === null || !isThere()) return null
  const offered = request.once ? undefined : keep
  const kept =
    offered &&
    (await confirm({ title: offered.title, message: offered.message, yes: offered.yes, no: 'Just this once' }, isThere))
  return {
    approved: true,
    rememberMinutes: kept ? offered.minutes : null,
    ...(request.action === 'spending' && { allowance: Math.max(request.amount ?? 0, KEPT_ALLOWANCE) }),
  }
}
