import { useState } from 'react'
import { type News, useWork } from '#ui/use-work.ts'

/** What the last press came to, and where it can be seen. */
export interface LibraryNews extends News {
  /** The piece that it is about. */
  piece?: string
  txid?: string
}

/** The actions of one page run one at a time; `doing` says which one does. */
export interface Doing {
  doing: string | null
  run: (what: string, task: () => Promise<void>) => void
  tell: (news: LibraryNews | null) => void
}

export function useDoing(tell: Doing['tell']): Doing {
  const { busy, run } = useWork(tell)
  const [what, setWhat] = useState<string | null>(null)
  return {
    doing: busy ? what : null,
    run: (next, task) => {
      setWhat(next)
      run(task)
    },
    tell,
  }
}
