/*
 * Draws a sheet that lists either the visits or the bookmarks kept in the book, one list at a
 * time. Pressing a row hands the page's address to the caller, which decides where it opens and
 * closes the sheet. Clearing the history goes straight to the book instead, and is offered only
 * while a history with entries is on show.
 */
import { useState } from 'react'
import { siteShortLabel } from '#common/addresses/site-labels.ts'
import { agoText } from '#common/texts/ages.ts'
import { clearHistory, siteNickname, type Visit } from '#ui/browser/book.ts'
import { Button } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { Empty } from '#ui/empty.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { SiteSign } from './start/site-sign.tsx'
import { useBook } from './start/use-book.ts'

interface BrowserMenuProps {
  onOpen: (url: string) => void
  onClose: () => void
}

/**
 * The keys are also field names of the book, so one chosen key picks the array to list, its
 * heading and the text for when it is empty.
 */
const LISTS = { history: 'History', marks: 'Bookmarks' } as const
const NOTHING = {
  history: 'Pages you open are listed here, on this device only.',
  marks: 'The star above a page keeps it here.',
} as const

/** The user's history and bookmarks. */
export function BrowserMenu({ onOpen, onClose }: BrowserMenuProps) {
  const [list, setList] = useState<keyof typeof LISTS>('history')
  const pages = useBook()[list]
  return (
    <Sheet
      title="History and bookmarks"
      onClose={onClose}
      actions={list === 'history' && pages.length > 0 && <Button onClick={clearHistory}>Clear the history</Button>}
    >
      <Choices label="Show" options={LISTS} value={list} onChange={setList} />
      {pages.length > 0 ? (
        <Rows label={LISTS[list]}>
          {pages.map((page) => (
            <Page key={page.url} {...page} onOpen={onOpen} />
          ))}
        </Rows>
      ) : (
        <Empty text={NOTHING[list]} />
      )}
    </Sheet>
  )
}

/**
 * The user's own name for a page wins over the title stored with the visit.
 */
const Page = ({ url, title, at, onOpen }: Visit & Pick<BrowserMenuProps, 'onOpen'>) => (
  <Row
    picture={<SiteSign url={url} title={title} />}
    title={siteNickname(url) ?? title}
    line={siteShortLabel(url)}
    side={<small>{agoText(at)}</small>}
    onPress={() => onOpen(url)}
  />
)
