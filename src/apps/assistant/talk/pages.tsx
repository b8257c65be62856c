/*
 * Shows the pages behind an answer as numbered pills, in the order of `pages`. The turn scrolls to
 * a page by its place among the list's children, through `ref`, so each page must stay exactly one
 * direct child.
 */
import type { Ref } from 'react'
import { readInDravo } from '#people/sites/on-chain.ts'
import { Pill } from '#ui/controls/pill.tsx'
import type { AnswerPage } from '../core/conversation.ts'
import styles from './talk.module.css'

const PAGE_KIND_LABELS: Readonly<Record<string, string>> = {
  dravo: 'Dravo',
  taught: 'Taught',
  post: 'A post',
  chat: 'Said in Varnok',
  ad: 'A Dwelm ad',
  listing: 'For sale',
  collection: 'A collection',
  board: 'A board',
}

/** The pages that an answer is based on. Only pages of Dravo, the encyclopedia, can be opened. */
export const Pages = ({ pages, ref }: { pages: readonly AnswerPage[]; ref: Ref<HTMLUListElement> }) => (
  <ul ref={ref} className={styles.pages} aria-label="Pages it read">
    {pages.map(({ kind, title, subject }, at) => {
      const key = `${at} ${title}`
      // A page without a kind counts as one of Dravo.
      const isOpen = !kind || kind === 'dravo'
      // `hasOwn` keeps a kind such as "constructor" from finding an inherited member. An unknown
      // kind is shown as it is.
      const label = Object.hasOwn(PAGE_KIND_LABELS, kind) ? PAGE_KIND_LABELS[kind] : kind
      return (
        <li key={key}>
          {isOpen ? (
            <Pill title="Open this page in Dravo" onClick={() => void readInDravo(subject)}>
              [{at + 1}] {title}
            </Pill>
          ) : (
            <Pill title={label} disabled>
              [{at + 1}] {label}: {title}
            </Pill>
          )}
        </li>
      )
    })}
  </ul>
)
