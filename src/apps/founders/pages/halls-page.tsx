/*
 * Shows a founder the pictures that were reported or held back, and sends the founder's ruling on
 * each. One read supplies the status line and both lists. A ruling goes out as an order and the
 * read is then repeated, so a card changes by what the next answer says and not by the press
 * itself. The page remembers which button was pressed and hands that to the cards of both lists,
 * so while one ruling is being sent the buttons of all the cards are disabled.
 */
import { useState } from 'react'
import { pictureUrlOf } from '#people/pictures/references.ts'
import { Button, Buttons, IconButton } from '#ui/controls/button.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { FallbackPicture } from '#ui/pictures/fallback-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { useToldWork } from '#ui/use-work.ts'
import { askHalls, type HallsPicture, type HallsStatus, order } from '../answers.ts'
import { groupedCount, shortDateTime, wholePercent } from '../formats.ts'
import { Panel } from '../parts.tsx'
import styles from './pages.module.css'

/**
 * A picture that already has a ruling can be given 'clear', which hands the decision back to the
 * automatic check.
 */
type Ruling = 'up' | 'down' | 'clear'

/**
 * The pictures in the halls of Rur Idezo that somebody reported, or that the automatic check held back. A founder
 * decides about each.
 */
export function HallsPage() {
  const halls = useRead('halls', askHalls)
  const { news, busy, run } = useToldWork()
  const [ruled, setRuled] = useState('')
  // The lists are read again only after the order has gone through. If the order fails,
  // `halls.again` is not reached and the cards stay as they were.
  const rule = (ref: string, ruling: Ruling) =>
    run(async () => {
      // Joined the same way as in `Picture`: the ref 'abc' ruled 'down' gives 'abcdown'. The value
      // is not reset when the work ends, so `shown` passes it on only while `busy` is true.
      setRuled(ref + ruling)
      await order('/admin/halls/rule', () => true, { ref, ruling })
      halls.again()
    })
  // Both panels use this, each with its own sentence for an empty list. A picture's `ref` is its
  // key, so it has to be unique within one list.
  const shown = (pictures: readonly HallsPicture[], none: string) =>
    pictures.length === 0 ? (
      <p className="quiet">{none}</p>
    ) : (
      <ul className={styles.pictures}>
        {pictures.map((picture) => (
          <Picture key={picture.ref} picture={picture} ruled={busy ? ruled : null} onRule={rule} />
        ))}
      </ul>
    )
  return (
    <>
      <Panel
        title="Rur Idezo"
        line="pictures only, each checked before it hangs"
        tool={
          <IconButton label="Read them again" aria-busy={halls.reading} onClick={halls.again}>
            <Icon name="resync" size={20} />
          </IconButton>
        }
      >
        {halls.data && <p>{statusText(halls.data.status)}</p>}
        <p className="quiet">
          A picture anyone reports comes down at once, for everyone, until one of you looks. Put it up and it hangs
          whatever the check or a report says; keep it down and it never hangs.
        </p>
      </Panel>
      <ReadView read={halls} loading="Reading rur Idezo…" empty={null}>
        {({ reported, held }) => (
          <>
            <Panel title="Reported" line={groupedCount(reported.length)}>
              {shown(reported, 'Nobody has reported anything.')}
            </Panel>
            <Panel title="Held by the check" line={groupedCount(held.length)}>
              {shown(held, "The check hasn't held anything back.")}
            </Panel>
          </>
        )}
      </ReadView>
      <Told {...news} />
    </>
  )
}

function statusText(status: HallsStatus): string {
  // The eight names must stay in the order of the two spreads. They hold formatted text, in which
  // even a zero is a non-empty string, so the conditions below test the raw numbers of `status`
  // instead.
  const [checked, ok, held, unread, waiting, reported, up, down] = [
    ...[status.checked, status.ok, status.held, status.unread],
    ...[status.waiting, status.reported, status.up, status.down],
  ].map(groupedCount)
  // The counts are left out while the check isn't running, and the reason stands in brackets only
  // if there is one.
  if (!status.ready)
    return `The check isn't running on the network right now${status.reason ? ` (${status.reason})` : ''}: rur Idezo hangs what the library's own flags allow, less anything reported.`
  // A part with nothing to say is an empty string, which the filter drops so that the join leaves
  // no double space. With nothing waiting, two sentences remain of the three.
  return [
    `The check has looked at ${checked} pictures: ${ok} hang, ${held} held${status.unread ? `, ${unread} couldn't be read` : ''}.`,
    status.waiting ? `${waiting} still waiting to be looked at.` : '',
    `${reported} reported. The founders put ${up} up and keep ${down} down.`,
  ]
    .filter(Boolean)
    .join(' ')
}

/** How often, when last and why a picture was reported: "Reported 2 times, last Dec 24, 8:10 AM: “mine”, “copied”". */
function reportText({ reports, lastReport, whys }: Pick<HallsPicture, 'reports' | 'lastReport' | 'whys'>): string {
  // If this is an empty string, the part with "last" is left out of the sentence.
  const last = shortDateTime(lastReport)
  // One report reads "Reported once", two read "Reported 2 times".
  const times = reports === 1 ? 'once' : `${groupedCount(reports)} times`
  return `Reported ${times}${last && `, last ${last}`}${whys.length > 0 ? `: ${whys.map((why) => `“${why}”`).join(', ')}` : ''}`
}

/**
 * A verdict that has no entry, such as 'unread', gives undefined here, and React renders nothing
 * for it.
 */
const VERDICTS: Readonly<Record<string, string>> = { held: ' · held', ok: ' · passed' }

interface PictureProps {
  picture: HallsPicture
  /** The button whose ruling is being sent: the picture's `ref`, followed by the ruling. null if none is being sent. */
  ruled: string | null
  onRule: (ref: string, ruling: Ruling) => void
}

/**
 * With scores, the card shows the three percentages and the verdict. Without them, only the
 * verdict 'unread' gets a line, and any other leaves the check unmentioned.
 */
function Picture({ picture, ruled, onRule }: PictureProps) {
  const { ref, title, ruling, scores, verdict, reports } = picture
  // If this is empty, the link and the picture are left out, but the title, the reports and the
  // buttons remain, so the entry can still be ruled on.
  const url = pictureUrlOf(ref)
  // Gives one button its state. While `ruled` is 'abcup', the "Put it up" button of picture 'abc'
  // is busy and each button on the page's cards is disabled. When nothing is being sent, only the
  // button for the ruling that already stands is disabled, so the same ruling isn't sent twice.
  const press = (way: Ruling) => ({
    busy: ruled === ref + way,
    disabled: ruled !== null || ruling === way,
    onClick: () => onRule(ref, way),
  })
  return (
    <li className={styles.picture}>
      {url && (
        <a href={url} target="_blank" rel="noreferrer" title="Open the picture whole">
          <FallbackPicture urls={[url]} alt={title || 'a picture from rur Idezo'}>
            <span className={styles.gone}>The picture doesn't load.</span>
          </FallbackPicture>
        </a>
      )}
      <b>{startOf(title || 'Untitled')}</b>
      {ruling === 'up' && <Badge tone="good">Put up by a founder</Badge>}
      {ruling === 'down' && <Badge tone="bad">Kept down by a founder</Badge>}
      {scores ? (
        <span>
          The check: porn {wholePercent(scores.porn)} · sexy {wholePercent(scores.sexy)} · hentai{' '}
          {wholePercent(scores.hentai)}
          {VERDICTS[verdict]}
        </span>
      ) : (
        verdict === 'unread' && <span>The check couldn't read it.</span>
      )}
      {reports > 0 && <span>{reportText(picture)}</span>}
      <Buttons>
        <Button kind="main" {...press('up')}>
          Put it up
        </Button>
        <Button kind="danger" {...press('down')}>
          Keep it down
        </Button>
        {ruling && (
          <Button kind="quiet" {...press('clear')}>
            Leave it to the check
          </Button>
        )}
      </Buttons>
    </li>
  )
}
