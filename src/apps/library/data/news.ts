import { useState } from 'react'
import { type News, useWork } from '#ui/use-work.ts'

/** How the last action went, and where to see the result. */
export interface LibraryNews extends News {
  /** The piece that the news is about. */
  piece?: string
  txid?: string
}

/** Runs the actions of a page one at a time; `doing` names the one that is running. */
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
