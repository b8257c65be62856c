// The first page: every title, and the search through them.
import { useEffect, useState } from 'react'
import { later } from '#common/clock.ts'
import { counted } from '#common/texts/numbers.ts'
import { Spark } from '#ui/charts/spark.tsx'
import { Button } from '#ui/controls/button.tsx'
import { Search } from '#ui/controls/search.tsx'
import { Page } from '#ui/frame/app-frame.tsx'
import { LongRows } from '#ui/lists/long-rows.tsx'
import { Row } from '#ui/lists/row.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { factsLine, labelOf, readTitles, type Title, titleText } from './claims.ts'
import styles from './declare.module.css'
import type { View } from './view.ts'
import { Who } from './who.tsx'

const TYPING_MS = 300

interface TitlesProps {
  /** The title that is open beside the list. */
  open: string | null
  /**
   * The kind of page that is open beside the list. When this changes, the list is read again: the user may have done
   * something on that page.
   */
  version: string
  go: (view: View) => void
}

export function Titles({ open, version, go }: TitlesProps) {
  const [typed, setTyped] = useState('')
  const search = typed.trim()
  const asked = useSettled(search)
  const titles = useRead(asked, readTitles, { version })
  return (
    <Page label="Titles">
      <p className={styles.note}>say you are the best at something, and let everyone decide</p>
      <div className={styles.find}>
        <Search label="the best at…" value={typed} onChange={setTyped} />
        <Button kind="main" onClick={() => go({ at: 'declare', title: search })}>
          Declare
        </Button>
      </div>
      <ReadView
        read={titles}
        shape="rows"
        loading="Reading the titles…"
        empty={
          asked
            ? 'Nobody has claimed that yet. Be the first: Declare.'
            : 'Nobody has declared anything yet. Be the first.'
        }
      >
        {(list) => (
          <LongRows label="Titles" items={list}>
            {(title) => (
              <Row
                key={title.slug}
                current={title.slug === open}
                picture={<Who person={title.leader} />}
                title={
                  // The sparkline is part of the title, so that the text below has the whole width.
                  <span className={styles.headline}>
                    <span>
                      <small>The best at </small>
                      <span className={styles.name}>{startOf(titleText(title.title))}</span>
                    </span>
                    <Spark values={title.spark} range={[0, 100]} />
                  </span>
                }
                line={
                  <>
                    {lineOf(title)}
                    {title.open > 0 && <em className={styles.live}>{title.open} being voted on</em>}
                  </>
                }
                onPress={() => go({ at: 'title', slug: title.slug, title: title.title })}
              />
            )}
          </LongRows>
        )}
      </ReadView>
    </Page>
  )
}

const lineOf = ({ leader, claims, challenges }: Title): string =>
  factsLine([leader && `${labelOf(leader)} leads`, counted(claims, 'claim'), counted(challenges, 'challenge')])

/** The search text, once the user has stopped typing. An empty text counts right away. */
function useSettled(text: string): string {
  const [settled, setSettled] = useState(text)
  useEffect(() => later(text ? TYPING_MS : 0, () => setSettled(text)), [text])
  return text && settled
}
