// Who holds the most of the network's numbers, of the land, and of each launched coin.
import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { Select } from '#ui/controls/field.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { amountOf, type Holder, labelOf, readCoinHolders, readHolders, readLaunches, shareOf } from './holders.ts'

type Tab = 'numbers' | 'land' | 'coins'

/**
 * Two reads depend on each other here: on the coins tab the launches come first, and the holders
 * of one of them follow. The other two tabs need a single read, whose key is the name of the tab.
 */
export default function RichList() {
  const [tab, setTab] = useState<Tab>('numbers')
  // Stays null until the user picks a coin, so that the first launch can stand in once the list
  // has arrived.
  const [launch, setLaunch] = useState<string | null>(null)
  // The key is null on the other tabs, which have no use for the launches.
  const launches = useRead(tab === 'coins' ? 'launches' : null, readLaunches)
  const chosen = launch ?? launches.data?.[0]?.txid ?? ''
  // On the coins tab the key stays null until the launches are there, because the coin to ask
  // about is not known before. Afterwards it holds the txid, as in "coin " plus the txid, so
  // picking another coin changes the key and the word in front keeps it apart from the tab names.
  const holders = useRead(tab === 'coins' ? (launches.data ? `coin ${chosen}` : null) : tab, async (asked) => {
    if (asked === 'numbers' || asked === 'land') return readHolders(asked)
    // With no launches at all, chosen is empty. An empty list is returned then, without asking for
    // a path that lacks its txid.
    return chosen ? readCoinHolders(chosen) : { holders: [], total: 0 }
  })
  return (
    <>
      <AppTop title="Rich list" />
      <Page>
        <Tabs
          label="Of what"
          options={{ numbers: 'Numbers', land: 'Land', coins: 'Coins' }}
          value={tab}
          onChange={setTab}
        />
        {tab === 'coins' && launches.data && launches.data.length > 0 && (
          <Select
            label="Coin"
            options={launches.data.map(({ txid, sym, name }) => [txid, `${sym} · ${name}`])}
            value={chosen}
            onChange={setLaunch}
          />
        )}
        {tab === 'coins' && <ErrorLine text={launches.error} />}
        <ReadView read={holders} shape="rows" empty="No holders yet.">
          {({ holders: rows, total }) => (
            <>
              {tab !== 'coins' && (
                <p>
                  {groupDigits(total)} {tab === 'land' ? 'deeds' : 'numbers'} in all
                </p>
              )}
              {rows.length === 0 && <p>No holders yet.</p>}
              <Rows label="Holders">
                {rows.map((holder, at) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: a row is known by its place in the list.
                  <HolderRow key={at} holder={holder} place={holder.rank ?? at + 1} />
                ))}
              </Rows>
            </>
          )}
        </ReadView>
      </Page>
    </>
  )
}

/**
 * The place is the rank that came with the holder, or else the position in the list counted from
 * 1.
 */
function HolderRow({ holder, place }: { holder: Holder; place: number }) {
  // Looks the person up by address, since the list itself may carry no name for them.
  const known = usePerson(holder.addr)?.name
  // Somebody without a number may still have a name.
  const label = holder.number === undefined && known ? known : labelOf(holder)
  return (
    <Row
      picture={<KnownFace address={holder.addr} name={holder.name || known || label} size={48} />}
      title={`${place}. ${label}`}
      line={shareOf(holder)}
      side={groupDigits(amountOf(holder))}
    />
  )
}
