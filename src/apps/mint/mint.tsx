// Mint: collections whose pieces are put together from layers, and pieces that exist only once.
import { Activity, useEffect, useEffectEvent, useState } from 'react'
import { AppTop, Places } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Told } from '#ui/frame/told.tsx'
import { useSteady } from '#ui/use-steady.ts'
import { useToldWork } from '#ui/use-work.ts'
import { AllCollections, OwnCollections } from './collections/browse.tsx'
import { CollectionView } from './collections/collection-view.tsx'
import { finishPendingMints } from './collections/minting.ts'
import { CreateCollection } from './making/create-collection.tsx'
import { SigilMint } from './one-of-a-kind/sigil-mint.tsx'

const TABS = { all: 'Collections', create: 'Create', own: 'Mine', sigil: 'One of a kind' } as const
type Tab = keyof typeof TABS

export default function Mint() {
  const [tab, setTab] = useState<Tab>('all')
  const [shown, show] = useState<string | null>(null)
  const { tell, news } = useToldWork()
  /** Goes up when an earlier mint is finished or a collection is made, so that the lists are read again. */
  const [version, setVersion] = useState(0)

  const isAmongCollections = tab !== 'sigil'
  const finish = useEffectEvent(async () => {
    const refused: string[] = []
    const finished = await finishPendingMints((why) => refused.push(why)).catch(() => 0)
    if (finished > 0) setVersion((before) => before + 1)
    if (refused.length > 0)
      tell({
        tone: 'bad',
        text: `You paid for a piece earlier, but the network refused to mint it: ${refused.join(' ')}`,
      })
    else if (finished > 0) tell({ tone: 'good', text: finishedText(finished) })
  })
  useEffect(() => {
    if (isAmongCollections) void finish()
  }, [isAmongCollections])

  const go = (next: Tab) => {
    setTab(next)
    show(null)
  }
  const create = () => go('create')
  const { onMade } = useSteady({
    onMade: (id: string) => {
      setVersion((before) => before + 1)
      // If the user has moved on to another page, they stay there.
      if (shown || tab !== 'create') return tell({ tone: 'good', text: 'Your collection is live: it is under Mine.' })
      tell({ tone: 'good', text: 'Live.' })
      setTab('all')
      show(id)
    },
  })
  /** Whether a page is visible. Hidden pages keep what was typed, and go on making what was begun. */
  const isShown = (place: Tab) => (!shown && tab === place ? 'visible' : 'hidden')
  return (
    <>
      {shown ? (
        <CollectionView
          key={shown}
          id={shown}
          tell={tell}
          onBack={() => {
            tell(null)
            show(null)
          }}
        />
      ) : (
        <>
          <AppTop title="Mint" />
          <Places>
            <Tabs small label="Mint" options={TABS} value={tab} onChange={go} />
          </Places>
          {tab === 'all' && <AllCollections version={version} open={show} create={create} />}
          {tab === 'own' && <OwnCollections version={version} open={show} create={create} />}
        </>
      )}
      <Activity mode={isShown('create')}>
        <CreateCollection onMade={onMade} />
      </Activity>
      <Activity mode={isShown('sigil')}>
        <SigilMint />
      </Activity>
      <Told {...news} />
    </>
  )
}

const finishedText = (finished: number): string =>
  finished === 1
    ? 'A mint you paid for earlier is finished: it is in your wallet.'
    : `${finished} mints you paid for earlier are finished.`
