/*
 * Draws the side column of Mail: the user's own address, the two folders, the letters of the
 * chosen folder and the button for a new letter. The folder, the letters and the id of the open
 * letter come from the parent, and presses go back to it through the callbacks. Rows appear in the
 * order of `letters`, so the list has to be sorted before it gets here. Each row works out from
 * `out` and `verified` whose stamp it shows and whether it carries a warning.
 */
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { personCalled } from '#people/known-person.ts'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Empty } from '#ui/empty.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Icon } from '#ui/icon.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { Paymails, PaymailText } from '#ui/people/paymail-text.tsx'
import { useFaces, useHolders } from '#ui/people/use-people.ts'
import type { Letter } from './kept-letters.ts'
import styles from './mail.module.css'
import { Stamp } from './stamp.tsx'
import { mailDateText } from './texts.ts'

export type Folder = 'inbox' | 'sent'

interface LetterListProps {
  /** The user's own mail address; null until it is known. */
  address: string | null
  folder: Folder
  onFolder: (folder: Folder) => void
  /** null until the letters are read. */
  letters: readonly Letter[] | null
  /**
   * Counted over the inbox whichever folder is shown, so the tab keeps its number while the sent
   * letters are listed.
   */
  unread: number
  /**
   * The id of the open letter, which marks its row; null if none is open.
   */
  open: string | null
  onOpen: (letter: Letter) => void
  onWrite: () => void
}

/**
 * Used only once the letters are read and there are none. While `letters` is null, neither this
 * text nor a row appears, so a slow read does not claim that the folder is empty.
 */
const EMPTY: Readonly<Record<Folder, { title: string; text: string }>> = {
  inbox: {
    title: 'No letters on this device',
    text: 'Letters stay on the device that fetched them, and in its wallet file. Your address is above; anyone can write to it.',
  },
  sent: { title: 'Nothing sent from this device', text: 'Letters stay on the device that wrote them.' },
}

export function LetterList(props: LetterListProps) {
  const { address, folder, onFolder, letters, unread, open, onOpen, onWrite } = props
  return (
    <>
      <Page label="Letters">
        <div className={styles.address}>
          {address ? (
            <>
              <p>
                You are{' '}
                <b>
                  <PaymailText paymail={address} />
                </b>
              </p>
              <CopyButton
                kind="quiet"
                text={address}
                icon={<Icon name="copy" size={16} />}
                aria-label="Copy your address"
              />
            </>
          ) : (
            'Finding your address…'
          )}
        </div>
        <Tabs
          label="Folder"
          options={{
            inbox: <>Inbox {unread > 0 && <small>({unread})</small>}</>,
            sent: 'Sent',
          }}
          value={folder}
          onChange={onFolder}
        />
        {letters?.length === 0 && <Empty {...EMPTY[folder]} />}
        <Rows label={folder === 'sent' ? 'Sent letters' : 'Inbox'}>
          {letters?.map((letter) => (
            <LetterRow key={letter.id} letter={letter} current={letter.id === open} onOpen={onOpen} />
          ))}
        </Rows>
      </Page>
      <Foot>
        <Button kind="main" wide icon={<Icon name="edit" size={18} />} onClick={onWrite}>
          Write
        </Button>
      </Foot>
    </>
  )
}

interface LetterRowProps {
  letter: Letter
  current: boolean
  onOpen: (letter: Letter) => void
}

function LetterRow({ letter, current, onOpen }: LetterRowProps) {
  const { mail, out, verified, read } = letter
  // `verified` counts for received letters only. In a doubtful letter the key in `mail.pub` proves
  // nothing about the sender, so the stamp gets null instead.
  const isDoubtful = !out && !verified
  // The first recipient stands for all of them in the picture; the default covers an empty list.
  const [first = ''] = mail.to
  // The part before the @ may itself be an address: "1abc@host" gives "1abc". Without an @, the
  // whole text is used.
  const [called] = first.split('@')
  const faces = useFaces()
  const holders = useHolders()
  // The hooks above run for received letters too, because React needs the same hooks on each
  // render. If no person is found, the stamp falls back to the address in `called`, and then to
  // the whole recipient.
  const reader = out ? personCalled(first, faces, holders) : null
  return (
    <Row
      picture={
        out ? (
          <Stamp who={reader?.address ?? (looksLikeAddress(called) ? called : first)} name={first} />
        ) : (
          <Stamp who={isDoubtful ? null : mail.pub} name={mail.from} />
        )
      }
      title={
        <span className={styles.who}>
          {out ? <Paymails before="To " all={mail.to} /> : <PaymailText paymail={mail.from} />}
          {isDoubtful && (
            <span role="img" aria-label="not verified">
              <Icon name="warn" size={14} />
            </span>
          )}
        </span>
      }
      line={mail.subject || '(no subject)'}
      side={<small>{mailDateText(mail.t)}</small>}
      unread={read === false}
      current={current}
      onPress={() => onOpen(letter)}
    />
  )
}
