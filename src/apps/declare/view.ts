import type { News } from '#ui/use-work.ts'

/** What a page of the app may do with the window around it; nothing any more once the user went on to another page. */
export interface Around {
  tell: (news: News | null) => void
  go: (view: View) => void
}

export type View =
  | { at: 'home' }
  | { at: 'declare'; title: string }
  | { at: 'title'; slug: string; title: string }
  /** Without a slug as long as nobody has said where the claim stands. */
  | { at: 'claim'; txid: string; title: string; slug: string | null }
