// The card that shows a whole work from the halls, its author and its origin. Pictures can be reported here.
import { useId } from 'react'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Tray } from '#ui/dialogs/tray.tsx'
import { FallbackPicture } from '#ui/pictures/fallback-picture.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import type { HallsItem } from '../exhibits/exhibit.ts'
import type { HallsHost } from '../exhibits/source.ts'
import { numberText, originText } from '../scene/words-card.ts'
import { Report } from './report.tsx'
import styles from './work-card.module.css'

interface WorkCardProps {
  readonly item: HallsItem
  /**
   * `open` and `report` may be missing from the host, and their buttons are then left out.
   */
  readonly host: HallsHost
  /** Called once the work has been taken down for everybody. */
  readonly onReported: () => void
  readonly onClose: () => void
}

/**
 * Lays a work out by its kind: the text is a caption below a picture, or stands alone as the words
 * of a post. Reporting is offered for pictures only.
 */
export function WorkCard({ item, host, onReported, onClose }: WorkCardProps) {
  // Ties the tray to its hidden heading, which gives the dialog its accessible name.
  const id = useId()
  const { text, author, link } = item
  const isPicture = item.kind === 'picture'
  // Empty parts are filtered out before joining, here and in the next line, so that a work without
  // a number or an origin has no stray space or " · ".
  const who = [author, numberText(item)].filter(Boolean).join(' ')
  const line = [who, originText(item)].filter(Boolean).join(' · ')
  return (
    <Tray labelledBy={id} onClose={onClose}>
      <h2 id={id} className="unseen">
        A work from the halls
      </h2>
      <div className={styles.work}>
        {isPicture && <Picture item={item} host={host} />}
        {text && <p className={isPicture ? styles.caption : styles.words}>{text}</p>}
        {line && <small>{line}</small>}
      </div>
      <Buttons>
        {link && host.open && (
          <Button wide onClick={() => host.open?.(item)}>
            Open
          </Button>
        )}
        <Button wide kind="main" onClick={onClose}>
          Back to the halls
        </Button>
      </Buttons>
      {isPicture && host.report && <Report send={(why) => host.report?.(item, why)} onReported={onReported} />}
    </Tray>
  )
}

function Picture({ item: { id, imageUrls = [], text }, host }: Pick<WorkCardProps, 'item' | 'host'>) {
  const { data: urls } = useRead(id, async () => {
    // `allSettled` keeps one failed address from losing the others, and keeps their order: if the
    // second of three fails, the first and third remain, in that order of preference.
    const found = await Promise.allSettled(imageUrls.map((url) => host.picture(url)))
    return found.flatMap((one) => (one.status === 'fulfilled' ? [one.value] : []))
  })
  if (!urls?.length) return <Spinner label="Fetching the picture…" />
  // A caption can be an empty string, which `||` replaces as well, so the picture still gets a
  // description.
  return <FallbackPicture urls={urls} alt={text || 'a picture from the network'} className={styles.picture} />
}
