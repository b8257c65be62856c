/*
 * Turns the notes of the current reports into one card for each advisor who has something to say.
 * `advisorReports` does the sorting, so the order of cards and of the notes within them is taken
 * as it comes. Advisors without notes shrink to a row of small portraits at the end.
 */
import { Button } from '#ui/controls/button.tsx'
import { CityIcon } from '../../../icons/city-icon.tsx'
import { CITY_DIALOGS } from '../../dialogs.tsx'
import type { CityGame } from '../../game.ts'
import { advisorReports } from './advisors.ts'
import { AdvisorPortrait } from './portrait.tsx'
import styles from './reports.module.css'

/** What the advisors have to say, the most urgent first. */
export function AdvisorsPanel({ game: { reports, city, open } }: { game: CityGame }) {
  // Since the notes arrive sorted, `notes[0]` is the most urgent one and sets the level of the
  // whole card.
  const { speaking, quiet } = advisorReports(reports.notes)
  // Falsy without `city` or without a funds dialog, and then no card offers the button. Otherwise
  // it appears on cards with a note containing "add funds" in upper or lower case, so rewording
  // such a note can take the button away.
  const funds = city && CITY_DIALOGS.funds
  return (
    <>
      {speaking.length === 0 && <p className="quiet">All quiet. The advisors have nothing to report.</p>}
      {speaking.map(({ advisor, notes }) => (
        <article key={advisor.id} className={styles.advisor} data-level={notes[0]?.level}>
          <AdvisorPortrait look={advisor.look} size={44} />
          <p>
            <b>{advisor.name}</b>
            <small>{advisor.title}</small>
          </p>
          <ul>
            {notes.map(({ text, level }) => (
              <li key={text}>
                {level !== 'info' && <CityIcon name="alert" size={18} />}
                <span>{text}</span>
              </li>
            ))}
          </ul>
          {funds && notes.some(({ text }) => /add funds/i.test(text)) && (
            <Button icon={<CityIcon name="plus" size={14} />} onClick={() => open(funds)}>
              Add funds
            </Button>
          )}
        </article>
      ))}
      {quiet.length > 0 && (
        <p className={styles.silent}>
          {quiet.map(({ id, name, title, look }) => (
            <span key={id} title={`${name}, ${title}: nothing to report`}>
              <AdvisorPortrait look={look} size={26} />
            </span>
          ))}
          nothing to report
        </p>
      )}
    </>
  )
}
