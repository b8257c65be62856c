import type { News } from '#ui/use-work.ts'

/**
 * Lets a page show a message or open another page. The message is only shown on that page, and `go` does nothing once
 * the user has left the page.
 */
export interface Around {
  tell: (news: News | null) => void
  go: (view: View) => void
}

export type View =
  | { at: 'home' }
  | { at: 'declare'; title: string }
  | { at: 'title'; slug: string; title: string }
  /** The slug is null until it is known which title the claim belongs to. */
  | { at: 'claim'; txid: string; title: string; slug: string | null }
