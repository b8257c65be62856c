// Dwelm List: classified ads, by city.

import { useId, useState } from 'react'
import { isTxid } from '#chain/tx/read.ts'
import { later } from '#common/clock.ts'
import type { At } from '#common/open-app.ts'
import { openOnChain } from '#people/sites/on-chain.ts'
import { AdSlot } from '#ui/ads/ad-slot.tsx'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Field } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Search } from '#ui/controls/search.tsx'
import { Empty } from '#ui/empty.tsx'
import { AppTop, Foot, Page } from '#ui/frame/app-frame.tsx'
import { Columns } from '#ui/frame/columns.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { useIdentity } from '#ui/people/use-people.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useAt } from '#ui/use-at.ts'
import { useRead } from '#ui/use-read.ts'
import { useSteady } from '#ui/use-steady.ts'
import { useToldWork } from '#ui/use-work.ts'
import { AdForm, CityList } from './ad-form.tsx'
import { AdView } from './ad-view.tsx'
import {
  ageText,
  CATEGORIES,
  CATEGORY_IDS,
  type Category,
  categoryLabel,
  cityByLabel,
  cityLabel,
  type Draft,
  draftOf,
  type Listing,
  NEW_AD,
  placeOf,
  postAd,
  posterLabel,
  priceText,
  readListing,
  readListings,
  readOwnLabel,
  takeDown,
} from './ads.ts'
import styles from './classifieds.module.css'

/**
 * How long to wait before reading the list again after a record was sent.
 */
const SHOWN_MS = 5000

/**
 * An open ad is held by its id alone, so what is shown comes from the latest reading. In the form,
 * `changed` is the ad being replaced, or null for a new one.
 */
type View = { at: 'list' } | { at: 'ad'; txid: string } | { at: 'form'; changed: Listing | null }
const LIST: View = { at: 'list' }

/**
 * Holds the filters and the current view, and connects the list, one ad and the form. Sending and
 * taking down share one `work`, whose `busy` holds back the buttons. After either, the message
 * appears at once, and a later rise of `version` asks for the list again.
 */
export default function Classifieds({ at, walletName }: { at?: At | null; walletName: string }) {
  const [view, go] = useState<View>(LIST)
  const [category, setCategory] = useState<Category | null>(null)
  // The text in the filter, separate from the id in `city`, because a half-typed name is not a
  // city yet.
  const [cityText, setCityText] = useState('')
  const [city, setCity] = useState<string | null>(null)
  const [search, setSearch] = useState('')
  const [version, setVersion] = useState(0)
  const changed = view.at === 'form' ? view.changed : null
  // Each ad that is being changed has its own draft, apart from the one for a new ad, so neither
  // overwrites the other. Outside the form the key is that of the new ad, which `begin` relies on
  // when it looks at `draft.city`.
  const writing = writingAt<Draft>(`dwelm ${changed?.txid ?? 'new'}`, NEW_AD)
  const draft = useDraft(writing)
  const { tell, news, ...work } = useToldWork()
  const cities = useId()
  const me = useIdentity()
  const ownLabel = useRead(me, readOwnLabel).data ?? ''
  // The version text differs after each write and when the kind of view changes, for example from
  // "0 list" to "0 form", although the filters are the same.
  const ads = useRead({ category, city, search: search.trim() }, readListings, { version: `${version} ${view.at}` })
  const open = view.at === 'ad' ? view.txid : null
  // An ad in the list is shown straight from there. It can be missing when it was opened from
  // outside or when the filters have changed since.
  const listed = ads.data?.find(({ txid }) => txid === open) ?? null
  // Asks for the single ad only when the list doesn't have it; null stands for nothing to read.
  const asked = useRead(listed ? null : open, readListing)

  useAt(at, (txid) => {
    // The value comes from whoever opened the app, so anything that isn't a transaction id is
    // ignored and the view stays.
    if (isTxid(txid)) go({ at: 'ad', txid })
  })

  const written = (text: string) => {
    tell({ tone: 'good', text })
    // Counts up from the current value, not the one captured here, so two writes close together
    // raise it twice.
    later(SHOWN_MS, () => setVersion((now) => now + 1))
  }
  // Go back to the list only if the ad that was sent or taken down is still on the screen.
  const calls = useSteady({
    posted: (sent: Draft) => {
      // `sent` is the draft from when sending began. If the user has typed on or opened another
      // form since, it is no longer the same object, and the view stays where it is.
      if (draft === sent && view.at === 'form') go(LIST)
    },
    removed: ({ txid }: Listing) => {
      if (view.at === 'ad' && view.txid === txid) go(LIST)
    },
  })
  const post = () =>
    work.run(async () => {
      // Comes first, because an error here skips everything below: the form stays open and the
      // draft is kept.
      await postAd(draft, changed)
      // Runs before `writing.done` changes the stored draft, so that `posted` can still compare it
      // with the one that was sent.
      calls.posted(draft)
      // These three are handed on for the next ad, while title, text, place, price and alias are
      // not. `category` here is the draft's and hides the filter of the same name.
      const { category, currency, anon } = draft
      writing.done(draft, { category, currency, anon })
      written(
        changed
          ? 'Saved. The change shows once the network has it, a minute or so.'
          : 'Posted. It shows once the network has it, a minute or so.',
      )
    })
  const remove = (ad: Listing) =>
    work.run(async () => {
      // If this fails, the ad stays open and no message says that it was taken down.
      await takeDown(ad)
      calls.removed(ad)
      written('Taken down. It disappears once the network has it, a minute or so.')
    })
  const begin = () => {
    // Starts the ad in the city that is being browsed, but leaves a city in an unfinished draft
    // alone. The draft needs the label, so "tokyo-jp" becomes "Tokyo, Japan".
    if (city && !draft.city) writing.change({ city: cityLabel(city) })
    go({ at: 'form', changed: null })
  }
  const edit = (ad: Listing) => {
    // Fills the draft under this ad's own key before the view changes, so the form opens with the
    // published texts. The key must be built exactly as for `writing` above, or the form would
    // open empty.
    writingAt<Draft>(`dwelm ${ad.txid}`, NEW_AD).change(draftOf(ad))
    go({ at: 'form', changed: ad })
  }

  // The middle column takes the first that applies: the form, an ad from the list, an ad read on
  // its own, or the hint to choose one. `AdView` is keyed by the ad's id, so an open question
  // about deleting one ad can't carry over to the next.
  return (
    <>
      <AppTop
        title={view.at === 'form' ? 'post to classifieds' : 'Dwelm List'}
        {...(view.at !== 'list' && { onBack: () => go(LIST), back: 'back to list' })}
        tools={
          <IconButton
            label="Dwelm List on chain: its ads read from the chain, a map of the world's cities"
            onClick={() => work.run(() => openOnChain('dwelm', 'Dwelm List', city ? `/c/${city}` : undefined))}
          >
            <Icon name="chain" size={20} />
          </IconButton>
        }
      />
      <Columns
        here={view.at === 'list' ? 'side' : 'middle'}
        side={
          <>
            <Page label="Ads">
              <AdSlot slot="dwelm-top" />
              <Search label="search" value={search} onChange={setSearch} />
              <Field
                hideLabel
                label="one city's ads"
                list={cities}
                placeholder="any city"
                value={cityText}
                onChange={(value) => {
                  setCityText(value)
                  const found = cityByLabel(value)
                  // Typing "Tok" leaves the filter as it was, so the list doesn't jump with every
                  // letter. It changes on a whole label, and an emptied field sets it to null.
                  if (found || !value.trim()) setCity(found)
                }}
                after={
                  city && (
                    <IconButton
                      label="every city"
                      onClick={() => {
                        // The id and the text are separate states, so both have to be cleared.
                        setCity(null)
                        setCityText('')
                      }}
                    >
                      <Icon name="close" size={16} />
                    </IconButton>
                  )
                }
              />
              <CityList id={cities} />
              <nav aria-label="Categories" className={styles.categories}>
                <Pill pressed={category === null} onClick={() => setCategory(null)}>
                  all
                </Pill>
                {CATEGORY_IDS.map((id) => (
                  <Pill key={id} title={CATEGORIES[id][1]} pressed={id === category} onClick={() => setCategory(id)}>
                    {CATEGORIES[id][0]}
                  </Pill>
                ))}
              </nav>
              <ReadView
                read={ads}
                shape="rows"
                loading="loading…"
                empty="nothing here yet. post to classifieds to add the first ad."
              >
                {(list) => (
                  <Rows label="Ads">
                    {list.map((ad) => (
                      <Row
                        key={ad.txid}
                        current={ad.txid === open}
                        title={ad.title}
                        line={[
                          placeOf(ad),
                          `by ${posterLabel(ad)}`,
                          category === null && categoryLabel(ad.category),
                          ad.imgs.length > 0 && 'pic',
                        ]
                          .filter(Boolean)
                          .join(' · ')}
                        side={
                          <>
                            {priceText(ad)}
                            <small className={styles.quiet}>{ageText(ad.ts)}</small>
                          </>
                        }
                        onPress={() => go({ at: 'ad', txid: ad.txid })}
                      />
                    ))}
                  </Rows>
                )}
              </ReadView>
            </Page>
            <Foot>
              <Button wide kind="main" icon={<Icon name="add" size={18} />} onClick={begin}>
                post to classifieds
              </Button>
            </Foot>
          </>
        }
        middle={
          view.at === 'form' ? (
            <AdForm
              draft={draft}
              change={writing.change}
              ownLabel={ownLabel}
              walletName={walletName}
              busy={work.busy}
              onPost={post}
              onCancel={() => go(LIST)}
            />
          ) : listed ? (
            <AdView
              key={listed.txid}
              ad={listed}
              me={me}
              work={work}
              onEdit={() => edit(listed)}
              onDelete={() => remove(listed)}
            />
          ) : open ? (
            <ReadView read={asked} loading="loading…" empty="That ad could not be read just now.">
              {(ad) => (
                <AdView key={ad.txid} ad={ad} me={me} work={work} onEdit={() => edit(ad)} onDelete={() => remove(ad)} />
              )}
            </ReadView>
          ) : (
            <Empty title="Choose an ad" text="Or place one of your own: it lasts 30 days." />
          )
        }
      />
      <Told {...news} />
    </>
  )
}
