// Ombrick, the notes service, has moved to a site of its own. This page is shown in its place while the wallet still
// has the keys of old caches of notes.
import { useEffect, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { listOmbrickCaches, type NotesCache } from '#people/web-account/notes-caches.ts'
import { Button } from '#ui/controls/button.tsx'
import { copyText } from '#ui/controls/copy-text.ts'
import { AppTop, Foot, Page } from '#ui/frame/app-frame.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { Notice } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { cacheLine } from './cache-line.ts'

const COPIED_MS = 1_600

/** `onOpen` closes this window and opens the service's site. */
export default function NotesCaches({ onOpen }: { onOpen: () => void }) {
  const host = new URL(hosts.notesSite).host
  const caches = useRead('caches', listOmbrickCaches)
  const { copied, copy } = useCopied()
  return (
    <>
      <AppTop title={`Ombrick is ${host} now`} />
      <Page>
        <Notice>
          Your caches from Quenrix's Ombrick are still kept in this wallet. To have them on {host}, copy each line, then
          in your dashboard open Caches, "Add a cache you already have", and paste it. The line is the cache's key: keep
          it like a password.
        </Notice>
        <ReadView read={caches} loading="Reading your caches…" empty="This wallet keeps no caches.">
          {(kept) => (
            <Rows label="Caches">
              {kept.map((cache) => (
                <Row
                  key={`${cache.name} ${cache.key}`}
                  title={cache.name}
                  side={
                    <Button aria-label={`Copy the line of ${cache.name}`} onClick={() => void copy(cache)}>
                      {copied === cache ? 'Copied' : 'Copy its line'}
                    </Button>
                  }
                />
              ))}
            </Rows>
          )}
        </ReadView>
      </Page>
      <Foot>
        <Button kind="main" wide onClick={onOpen}>
          Open {host}
        </Button>
      </Foot>
    </>
  )
}

/** Copies the line of a cache. For a moment after that, `copied` is this cache. */
function useCopied() {
  const [copied, setCopied] = useState<NotesCache | null>(null)
  const stop = useRef(() => {})
  useEffect(() => () => stop.current(), [])
  const copy = async (cache: NotesCache) => {
    if (!(await copyText(cacheLine(cache)))) return
    stop.current()
    setCopied(cache)
    stop.current = later(COPIED_MS, () => setCopied(null))
  }
  return { copied, copy }
}
