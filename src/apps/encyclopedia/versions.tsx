// An older version with what has changed since, and the timeline of all versions.
import { type ComponentProps, type ReactNode, useMemo, useState } from 'react'
import { dateFormat } from '#common/texts/date-format.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { calledAt } from '#people/called-at.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { Notice } from '#ui/notice.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './encyclopedia.module.css'
import { Article } from './markup/article.tsx'
import { canCompare, wordDiff } from './markup/diff.ts'
import { readVersion, type Version, type WikiPage } from './pages.ts'

const dates = dateFormat({
  month: 'short',
  day: 'numeric',
  year: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
})
/**
 * The factor 1000 turns seconds into milliseconds, so a ts of 5000 is formatted as 5000000.
 */
export const dateOf = (ts: number): string => dates.format(ts * 1000)

/**
 * Gives the first name that fits: "the network" for the network's own address, then what calledAt
 * finds, then the shortened address. A network of null matches no author, because the address is a
 * non-empty string by then.
 */
export function authorOf({ author, author_addr }: Version, network: string | null): string {
  // Only null or undefined falls through to author_addr; an empty author stays and ends as
  // "someone".
  const address = author ?? author_addr
  if (!address) return 'someone'
  return address === network ? 'the network' : (calledAt(address) ?? shortMiddle(address, 6, 4))
}

interface OldVersionProps {
  page: WikiPage
  version: Version
  /** The pages that somebody has written. */
  written: ComponentProps<typeof Article>['written']
  onOpen: ComponentProps<typeof Article>['onOpen']
  onBack: () => void
}

/**
 * Reads the text of one version by its txid and hands it to Told together with the page's present
 * body. If that body is null, the old text is passed for both, so Told sees no difference and
 * offers no comparison.
 */
export function OldVersion({ page, version, written, onOpen, onBack }: OldVersionProps) {
  // A failed read is caught and becomes null, and null becomes the UNREADABLE text, so both cases
  // end in a string that can be shown. An empty text is kept as it is, since ?? replaces only null
  // and undefined.
  const text = useRead(version.txid, async (txid) => (await readVersion(txid).catch(() => null)) ?? UNREADABLE)
  const by = authorOf(version, page.network)
  return (
    <>
      <header className={styles.version}>
        <KnownFace address={version.author} name={by} size={32} />
        <p>
          <b>Version by {by}</b>
          <small>{dateOf(version.ts)}</small>
        </p>
        <Pill onClick={onBack}>Back to current</Pill>
      </header>
      <ReadView read={text} empty={UNREADABLE}>
        {(old) => (
          <Told old={old} now={page.body ?? old}>
            <Article text={old} written={written} onOpen={onOpen} />
          </Told>
        )}
      </ReadView>
    </>
  )
}

/**
 * Shows the text of an old version. If the page has a different text now, and both are short enough to compare, a
 * button marks the changes.
 */
function Told({ old, now, children }: { old: string; now: string; children: ReactNode }) {
  const [marked, mark] = useState(false)
  // The comparison runs only while the changes are marked, and again only if one of the texts
  // differs. In the result, "same" words are put out as bare text, "del" words as removed, and the
  // rest as added.
  const changes = useMemo(() => (marked ? wordDiff(old, now) : []), [marked, old, now])
  return (
    <>
      <Notice>This is the page as it stood.</Notice>
      {old !== now && canCompare(old, now) && (
        <Pill pressed={marked} onClick={() => mark(!marked)}>
          Changes since
        </Pill>
      )}
      {marked ? (
        <>
          <p className={styles.changes}>
            {changes.map(({ t, w }, at) =>
              t === 'same' ? (
                w
              ) : t === 'del' ? (
                // biome-ignore lint/suspicious/noArrayIndexKey: a word is known by its place.
                <del key={at}>{w}</del>
              ) : (
                // biome-ignore lint/suspicious/noArrayIndexKey: a word is known by its place.
                <ins key={at}>{w}</ins>
              ),
            )}
          </p>
          <p className={styles.quiet}>
            Red is what this version had that the current one dropped; green is what the current one added since.
          </p>
        </>
      ) : (
        children
      )}
    </>
  )
}

/**
 * Declared below OldVersion, which works because the component reads it only when it renders,
 * after the whole module has run.
 */
const UNREADABLE = '(this version could not be read)'

interface TimelineProps {
  page: WikiPage
  /**
   * Null means that no older version is open; then no button gets aria-current.
   */
  viewed: Version | null
  onView: (version: Version | null) => void
}

/**
 * Compares versions by txid, so two objects for the same version count as one. If current is null,
 * no button is marked and a press passes on the version itself. The list keeps the order of
 * history and does not sort by date.
 */
export const Timeline = ({ page: { current, history, subject, network }, viewed, onView }: TimelineProps) => (
  <section>
    <h2>Timeline</h2>
    {history.length === 0 && <p className={styles.quiet}>No versions yet.</p>}
    <ol className={styles.timeline}>
      {history.map((version) => (
        <li key={version.txid}>
          <button
            type="button"
            title={version.txid}
            aria-current={version.txid === viewed?.txid || undefined}
            onClick={() => onView(version.txid === current?.txid ? null : version)}
          >
            <span>
              <b>{version.title || subject}</b>
              <small>
                {dateOf(version.ts)} · {authorOf(version, network)}
              </small>
            </span>
            {version.txid === current?.txid && <em>CURRENT</em>}
          </button>
        </li>
      ))}
    </ol>
  </section>
)
