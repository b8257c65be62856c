// Pravel: polls and elections that anybody can check.
import { useState } from 'react'
import { openOnChain } from '#people/sites/on-chain.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { Empty } from '#ui/empty.tsx'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { Columns } from '#ui/frame/columns.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { useIdentity, useSigner } from '#ui/people/use-people.ts'
import { useRead } from '#ui/use-read.ts'
import { useToldWork } from '#ui/use-work.ts'
import { Done } from './asking/done.tsx'
import { usePublishing, Wizard } from './asking/wizard.tsx'
import { finishElection, type Published } from './data/publish.ts'
import { type Unfinished, unfinishedElections } from './data/unfinished.ts'
import { Lists, type Tab } from './lists.tsx'
import { PollView } from './poll/poll-view.tsx'

/**
 * The page and the data it needs are one value, so a poll page can't be without its txid, nor the
 * last page without what publishing returned.
 */
type View =
  | { at: 'home' }
  | { at: 'asking' }
  | { at: 'poll'; txid: string }
  | ({ at: 'done'; question: string; org: string } & Published)

const HOME: View = { at: 'home' }

export default function Polls({ walletName }: { walletName: string }) {
  const [view, go] = useState<View>(HOME)
  // Kept here and not in the lists, because the page after publishing also switches the tab.
  const [tab, setTab] = useState<Tab>('open')
  /** The current step of the new election. */
  const [step, setStep] = useState(0)
  const me = useIdentity()
  // Read for the current user, and read again after an election fails to publish or someone tries
  // to finish one.
  const unfinished = useRead(me, unfinishedElections)
  const signer = useSigner()
  // Opening the chain reader and finishing an election share this work, so they share its busy
  // state and its messages.
  const { tell, news, ...work } = useToldWork()
  const open = (txid: string) => go({ at: 'poll', txid })
  // Called here and not in the wizard, which is drawn only while the view is "asking". Publishing
  // can then still report back after the user has gone to another page, and its callbacks change
  // the view from wherever that is.
  const publish = usePublishing({
    onDone: (published, asked) => {
      setStep(0)
      go({ at: 'done', ...published, ...asked })
    },
    onUnfinished: (text) => {
      // Reads the list again so that the interrupted election can appear there, then returns to
      // the first page, where the user can finish it.
      unfinished.again()
      tell({ tone: 'bad', text })
      setStep(0)
      go(HOME)
    },
  })

  // From a poll's page this opens the same poll in the reader, at /e/ and its txid. From the other
  // pages no path is given.
  const onChain = () =>
    work.run(() => openOnChain('pravel', 'Pravel', view.at === 'poll' ? `/e/${view.txid}` : undefined))
  const finish = (entry: Unfinished) =>
    work.run(async () => {
      // There is no catch, so a failure goes on to work.run and the view stays as it is. The list
      // is read again in both cases, since even a failed attempt may have changed what is left to
      // do.
      try {
        const published = await finishElection(entry, () => {})
        go({ at: 'done', question: entry.question, org: entry.org ?? '', ...published })
      } finally {
        unfinished.again()
      }
    })

  // Builds the top bar of all the views and picks one by name, so a new view needs an entry here
  // too. Home has no way back.
  const top = {
    home: { title: 'Pravel' },
    asking: { title: 'New election', onBack: () => go(HOME), back: 'all polls' },
    poll: { title: 'Poll', onBack: () => go(HOME), back: 'all polls' },
    done: { title: 'New election', onBack: () => go(HOME), back: 'all polls' },
  }[view.at]
  return (
    <>
      <AppTop
        {...top}
        {...(view.at === 'home' && { mark: <img src="./brand/pravel-icon.png" alt="" width={24} height={24} /> })}
        tools={
          view.at !== 'asking' && (
            <IconButton label="Pravel read and counted straight from the chain" onClick={onChain}>
              <Icon name="chain" size={20} />
            </IconButton>
          )
        }
      />
      <Columns
        here={view.at === 'home' ? 'side' : 'middle'}
        opened={view.at === 'home' ? null : view.at === 'poll' ? view.txid : view.at}
        side={
          <Lists
            me={me}
            tab={tab}
            onTab={setTab}
            shown={view.at === 'poll' ? view.txid : null}
            version={view.at}
            open={open}
            ask={() => go({ at: 'asking' })}
            unfinished={unfinished.data ?? []}
            finish={finish}
            isFinishing={work.busy}
          />
        }
        middle={
          <>
            {view.at === 'asking' && (
              <Wizard
                walletName={walletName}
                publish={publish}
                step={step}
                setStep={setStep}
                onCancel={() => go(HOME)}
              />
            )}
            {view.at === 'poll' && <PollView key={view.txid} txid={view.txid} me={me} signer={signer} />}
            {view.at === 'done' && (
              <Done
                {...view}
                onOpen={() => {
                  // Shows the user's own polls in the list beside the one that opens.
                  setTab('mine')
                  open(view.txid)
                }}
              />
            )}
            {view.at === 'home' && (
              <Empty title="Choose a poll" text="Vote, follow the result, and check it yourself." />
            )}
          </>
        }
      />
      <Told {...news} />
    </>
  )
}
