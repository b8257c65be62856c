import { messageOf } from '#common/errors.ts'
import { useAction } from '#ui/use-action.ts'

/** What the last press came to. */
export interface News {
  tone: 'good' | 'bad'
  text: string
}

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

export interface Work {
  busy: boolean
  /** Does nothing while something runs; a failure is told at the window's foot. */
  run: (task: () => Promise<void>) => void
}

/** One thing at a time on a page: its buttons, forms and files share this. */
export function useWork(tell: Around['tell']): Work {
  const { busy, run } = useAction(async (task: () => Promise<void>) => {
    tell(null)
    await task().catch((error) => tell({ tone: 'bad', text: messageOf(error) }))
  })
  return { busy, run: (task) => void run(task) }
}
