/*
 * Shows one letter with its sender, recipients, date, subject and text, and passes a press on
 * Reply to the parent. Whether the letter is doubtful is decided once, and that changes three
 * things together: the stamp gets no key, a warning gives the reason, and Reply stops being the
 * main button.
 */
import { dateFormat } from '#common/texts/date-format.ts'
import { shortPaymail } from '#common/texts/short-text.ts'
import { Button } from '#ui/controls/button.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { Details } from '#ui/lists/details.tsx'
import { Notice } from '#ui/notice.tsx'
import { Paymails, PaymailText } from '#ui/people/paymail-text.tsx'
import type { Letter } from './kept-letters.ts'
import styles from './mail.module.css'
import { Stamp } from './stamp.tsx'

/**
 * `mail.t` is in seconds, so it is multiplied by 1000 before it is formatted.
 */
const dateAndTime = dateFormat({
  year: 'numeric',
  month: 'numeric',
  day: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
})

interface LetterViewProps {
  letter: Letter
  onReply: () => void
}

export function LetterView({ letter, onReply }: LetterViewProps) {
  const { mail, out, verified, why } = letter
  // A stored letter that lacks `verified` is read as false, so it counts as doubtful unless the
  // user wrote it.
  const isDoubtful = !out && !verified
  // Keeps the addresses that `shortPaymail` would change, so that they can also be read in full.
  // If it changes none, the section is left out.
  const long = [mail.from, ...mail.to].filter((address) => shortPaymail(address) !== address)
  return (
    <>
      <Page label="Letter">
        <header className={styles.head}>
          <p>
            From{' '}
            <b>
              <PaymailText paymail={mail.from} />
            </b>{' '}
            <Paymails before="to " all={mail.to} />
            <br />
            {dateAndTime.format(mail.t * 1000)}
          </p>
          <Stamp who={isDoubtful ? null : mail.pub} name={mail.from} size={77} />
        </header>
        {long.length > 0 && (
          <Details name="Whole addresses">
            {long.map((address) => (
              <p key={address} className={styles.who}>
                {address}
              </p>
            ))}
          </Details>
        )}
        <h2 className={styles.subject}>{mail.subject || '(no subject)'}</h2>
        {isDoubtful && (
          <Notice tone="warn">Not verified: {why ?? 'it could not be checked'}. Treat it as a stranger's.</Notice>
        )}
        <div className={styles.text}>{mail.text}</div>
      </Page>
      <Foot>
        {/* Don't encourage an answer to somebody who may not be who they say. */}
        <Button kind={isDoubtful ? 'plain' : 'main'} wide icon={<Icon name="reply" size={18} />} onClick={onReply}>
          Reply
        </Button>
      </Foot>
    </>
  )
}
