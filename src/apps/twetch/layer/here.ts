// Says what a page of Twetch's site has to do with the user's wallet.
import type { AppEvents } from '#common/events.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import type { MarketCollection } from '#common/types/twetch-market.ts'
import type { WalletState } from '#common/types/wallet.ts'
import type { TwetchPage } from '#people/twetch/addresses.ts'
import { belongsTo, findCollection } from '../sigils.ts'

interface Here {
  text: string
  /** What opens when the text is pressed. If it is missing, the text can't be pressed. */
  target?: AppEvents['quenrix:zevizo']
  tip?: string
}

/**
 * Just the two fields used here, so a caller can pass empty lists before the wallet state is
 * known.
 */
type Known = Pick<WalletState, 'sources' | 'sigils'>

/**
 * Chooses the message by the kind of page. A result with `target` becomes a button and one without
 * becomes plain text. Kinds other than user, collection and wallet give null, so no message is
 * shown.
 */
export function hereOf(
  page: TwetchPage,
  { sources, sigils }: Known,
  collections: readonly MarketCollection[],
): Here | null {
  if (page.kind === 'user') {
    const id = `#${page.userId}`
    // The user's own page is recognised first, so that nobody is offered to send a piece to
    // themselves.
    const own = sources.find(({ twetch }) => twetch?.userId === page.userId)
    if (own) return { text: `This is you: Quenrix holds ${id}'s keys, in ${own.label}` }
    const tip = `Pick one of your Zevizo and send it to Twetch user ${id}`
    return { text: `Send ${id} a Derev`, target: { sendTo: id }, tip }
  }
  if (page.kind === 'collection') {
    const found = findCollection(collections, page.id ?? page.slug)
    // An unknown collection counts as 0 held, which also happens while `collections` is still
    // empty. The general text is then used, and the target falls back to the id or slug from the
    // page.
    const held = found ? sigils.filter((sigil) => belongsTo(sigil, found)).length : 0
    const name = found?.name ?? 'this collection'
    return {
      text:
        held > 0
          ? `You hold ${groupDigits(held)} of ${name} · see them in Quenrix`
          : `${name} in Quenrix: in 3D where it can be`,
      target: { collection: found?.id ?? page.id ?? page.slug ?? '' },
      tip: "Open it in Quenrix's Zevizo app: every one, yours marked, the 3D ones in 3D",
    }
  }
  if (page.kind !== 'wallet') return null
  // Counts accounts, not wallets: `flatMap` drops sources without a user id, and the set merges
  // repeats. Sources with the ids 13, 13 and none give 1.
  const accounts = new Set(sources.flatMap(({ twetch }) => twetch?.userId ?? [])).size
  if (accounts === 0) return { text: 'Add your Twetch wallet to Quenrix: Wallet → Add a wallet → Twetch wallet' }
  return { text: `${counted(accounts, 'Twetch account')} ${accounts === 1 ? 'is' : 'are'} in Quenrix` }
}
