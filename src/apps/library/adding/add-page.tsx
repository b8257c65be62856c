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
  /** Called when a file is on chain. */
  onAdded: (news: LibraryNews) => void
  /** The message about the last action. */
  children: ReactNode
}

/**
 * The page for adding a file. When the user closes it, it is only hidden: what they typed stays, and so does the
 * progress of a file that is under way.
 */
export function AddPage({ isInSight, folder, feePerKb, tell, onAdded, children }: AddPageProps) {
  const { busy, run } = useWork(tell)
  /** How many files were added. After each one, the form starts empty again. */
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
