/*
 * Confirms a published election and branches on whether it has invitation codes. With codes, it
 * warns that they exist only here, shows a few as QR tickets and offers the downloads; without, it
 * shows where anybody can open the poll. The button that opens the election is the main one only
 * when there is nothing to download first.
 */
import { counted } from '#common/texts/numbers.ts'
import { QrCode } from '#ui/coins/qr-code.tsx'
import { Button } from '#ui/controls/button.tsx'
import { Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { Notice } from '#ui/notice.tsx'
import { votePage } from '../data/poll.ts'
import styles from '../polls.module.css'
import { InvitationButtons } from './invitation-buttons.tsx'
import { inviteLink } from './invitation-files.ts'

/**
 * Only a sample is drawn: of 50 codes, three become tickets, and the buttons below get all 50.
 */
const INVITATIONS_SHOWN = 3

interface DoneProps {
  txid: string
  /**
   * Null means an election without invitations. An empty list would still take the invitation
   * branch, because an array is truthy.
   */
  codes: readonly string[] | null
  question: string
  /**
   * May be empty; it is then not passed on to the buttons at all.
   */
  org: string
  onOpen: () => void
}

/**
 * Says that the election is on chain, and lets the user save its invitations, if it has any: they are only on this
 * device.
 */
export const Done = ({ txid, codes, question, org, onOpen }: DoneProps) => (
  <Page label="Published">
    <header className={styles.published}>
      <span>
        <Icon name="done" size={32} />
      </span>
      <h2>It's on chain</h2>
      <p>{question}</p>
    </header>
    {codes ? (
      <>
        <Notice
          tone="warn"
          title={`Your ${counted(codes.length, 'invitation')} ${codes.length === 1 ? 'is' : 'are'} only on this device.`}
        >
          Download them now and keep them safe: nobody, not even the network, can make them again.
        </Notice>
        <ul aria-hidden="true" className={styles.tickets}>
          {codes.slice(0, INVITATIONS_SHOWN).map((code) => (
            <li key={code}>
              <QrCode text={inviteLink(txid, code)} label={code} />
              <code>{code}</code>
            </li>
          ))}
        </ul>
        <InvitationButtons txid={txid} codes={[...codes]} question={question} {...(org && { org })} />
        <p className={styles.quiet}>
          Each line is a code and its link. Send each voter one link, by email or however you like: names and addresses
          never touch the chain or the network.
        </p>
      </>
    ) : (
      <p className={styles.quiet}>
        It shows in Pravel, and anybody can open it at{' '}
        <code>
          {votePage()}#{txid.slice(0, 10)}…
        </code>
      </p>
    )}
    <Button kind={codes ? 'quiet' : 'main'} onClick={onOpen}>
      Open the election
    </Button>
  </Page>
)
