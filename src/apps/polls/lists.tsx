// The first page: what can be voted on, what the user has asked, and what is over.
import { hosts } from '#common/hosts.ts'
import { Button } from '#ui/controls/button.tsx'
import { Empty } from '#ui/empty.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Icon } from '#ui/icon.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { Notice } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { type Poll, readPolls, votePage } from './data/poll.ts'
import type { Unfinished } from './data/unfinished.ts'
import { AskerPicture, Bar, Chips } from './marks.tsx'
import styles from './polls.module.css'
import { footOf, listNameOf, statusChip } from './texts.ts'

export type Tab = 'open' | 'mine' | 'closed'

interface ListsProps {
  me: string | null
  tab: Tab
  onTab: (tab: Tab) => void
  /** The txid of the poll that is shown next to the list. */
  shown: string | null
  /** The kind of page that is shown next to the list. Whenever this changes, the polls are read again. */
  version: string
  open: (txid: string) => void
  ask: () => void
  unfinished: readonly Unfinished[]
  finish: (entry: Unfinished) => void
  isFinishing: boolean
}

const isPublic = ({ who }: Poll): boolean => who !== 'invite'

export function Lists({ me, tab, onTab, shown, version, open, ask, unfinished, finish, isFinishing }: ListsProps) {
  const all = useRead('all', () => readPolls(), { version })
  const own = useRead(me, (address) => readPolls(address), { version })
  const lists: Record<Tab, readonly Poll[]> = {
    open: (all.data ?? []).filter((poll) => poll.status !== 'closed' && isPublic(poll)),
    mine: own.data ?? [],
    closed: (all.data ?? []).filter((poll) => poll.status === 'closed' && isPublic(poll)),
  }
  const named = (name: string, { length }: readonly Poll[]) => (
    <>
      {name}{' '}
      {length > 0 && (
        <>
          <span className="unseen">, </span>
          <small>{length}</small>
        </>
      )}
    </>
  )
  const read = tab === 'mine' ? own : all
  return (
    <>
      <Page label="Polls">
        <p className={styles.quiet}>Polls and elections anybody can check</p>
        {unfinished.map((entry) => (
          <Notice key={entry.at} tone="warn" title={`“${entry.question}” is not finished.`}>
            <p>It may already be on chain. Finishing it never makes a second one.</p>
            <Button busy={isFinishing} onClick={() => finish(entry)}>
              Finish it
            </Button>
          </Notice>
        ))}
        <Tabs
          label="Polls"
          value={tab}
          onChange={onTab}
          options={{
            open: named('Open now', lists.open),
            mine: named('Yours', lists.mine),
            closed: named('Closed', lists.closed),
          }}
        />
        <ReadView
          read={tab === 'mine' && !me ? { ...own, state: 'empty', data: [], error: null } : read}
          shape="rows"
          loading="Reading the polls…"
          empty={<Nothing tab={tab} ask={ask} />}
        >
          {() =>
            lists[tab].length === 0 ? (
              <Nothing tab={tab} ask={ask} />
            ) : (
              <ul className={styles.list}>
                {lists[tab].map((poll) => (
                  <li key={poll.txid}>
                    <Item poll={poll} me={me} current={poll.txid === shown} open={() => open(poll.txid)} />
                  </li>
                ))}
              </ul>
            )
          }
        </ReadView>
        <p className={styles.source}>
          Every poll here is a record on chain, and so is every vote. Anybody can read, count and check them:{' '}
          <code>{hosts.reader}/api/polls</code>, and each election's page at <code>{votePage()}</code>.
        </p>
      </Page>
      <Foot>
        <Button wide kind="main" icon={<Icon name="add" size={18} />} onClick={ask}>
          New election
        </Button>
      </Foot>
    </>
  )
}

function Nothing({ tab, ask }: { tab: Tab; ask: () => void }) {
  if (tab === 'open') return <Empty title="Nothing open right now" text="Ask something: it takes a minute." />
  if (tab === 'closed') return <Empty title="Nothing closed yet" />
  return (
    <Empty
      title="You haven't asked anything yet"
      text="A quick poll for anybody on Quenrix, or a secret-ballot election for the people you invite, with their own links and a result anybody can check."
      action={
        <Button icon={<Icon name="add" size={16} />} onClick={ask}>
          New election
        </Button>
      }
    />
  )
}

interface ItemProps {
  poll: Poll
  me: string | null
  current: boolean
  open: () => void
}

function Item({ poll, me, current, open }: ItemProps) {
  const name = listNameOf(poll, me)
  const { text, bar } = footOf(poll)
  const { tone, text: status } = statusChip(poll)
  return (
    <button
      type="button"
      aria-current={current || undefined}
      className={poll.status === 'closed' ? `${styles.ballot} ${styles.over}` : styles.ballot}
      onClick={open}
    >
      <span className={styles.top}>
        <AskerPicture poll={poll} name={name} size={24} />
        <span>{startOf(name)}</span>
        <em className={tone && styles[tone]}>{status}</em>
      </span>
      <b>{startOf(poll.question)}</b>
      <Chips poll={poll} />
      <span className={bar === undefined ? styles.quiet : styles.lead}>{startOf(text)}</span>
      {bar !== undefined && <Bar of={bar} />}
    </button>
  )
}
