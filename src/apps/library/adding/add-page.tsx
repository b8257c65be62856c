import { Activity, type ReactNode, useState } from 'react'
import { Page } from '#ui/frame/app-frame.tsx'
import { useWork } from '#ui/use-work.ts'
import type { LibraryNews } from '../data/news.ts'
import type { LibraryFolder } from '../data/tree.ts'
import { AddPanel } from './add-panel.tsx'

interface AddPageProps {
  isInSight: boolean
  folder: LibraryFolder | undefined
  feePerKb: number
  tell: (news: LibraryNews | null) => void
  /** A file is on chain. */
  onAdded: (news: LibraryNews) => void
  /** What the last press came to. */
  children: ReactNode
}

/** What was typed stays while it is closed, and so does the way of a file that is still under way. */
export function AddPage({ isInSight, folder, feePerKb, tell, onAdded, children }: AddPageProps) {
  const { busy, run } = useWork(tell)
  /** How many files were added: each leaves an empty form behind. */
  const [added, setAdded] = useState(0)
  return (
    <Activity mode={isInSight ? 'visible' : 'hidden'}>
      <Page>
        {children}
        <AddPanel
          key={added}
          folder={folder}
          feePerKb={feePerKb}
          busy={busy}
          run={run}
          onDone={(news) => {
            setAdded((before) => before + 1)
            onAdded(news)
          }}
        />
      </Page>
    </Activity>
  )
}
