/*
 * Renders one place of the Library: folder bars, the actions for chosen pieces, collection
 * filters, a grid of folders and pieces, and a button for more. The item lists, the place, the
 * search and the picked origins come in as props, and changes go back through callbacks; the view
 * itself keeps just the number of pages on show. A list grows in two stages: first more of what is
 * already in `shown` appears, then, inside one collection, further pieces are loaded from the
 * wallet. When there is neither a piece nor a folder to show, `Nothing` picks the message.
 */
import { type Dispatch, type ReactNode, type SetStateAction, useCallback, useMemo, useState } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Empty } from '#ui/empty.tsx'
import { Icon } from '#ui/icon.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { openPlayerApp } from '#ui/player/open-player.ts'
import { playList } from '#ui/player/player.ts'
import { NoPieces, SomePiecesUnread } from '#ui/reading/no-pieces.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useAction } from '#ui/use-action.ts'
import { useLibraryTree } from './data/folders.ts'
import { type LibraryItem, toPlayerItem } from './data/items.ts'
import { collectionOf, type Place } from './data/shown.ts'
import type { LibraryFolder } from './data/tree.ts'
import { keyOfCollection, PAGE_OF_COLLECTION, type usePieces } from './data/use-pieces.ts'
import { isProblem, type PieceVerdict } from './data/use-verdicts.ts'
import { FolderBar } from './folder-bar.tsx'
import { FolderTile, Grid } from './grid/grid.tsx'
import { editionText } from './grid/piece-card.tsx'
import styles from './library.module.css'
import type { DropActions } from './shelves/drag.ts'
import { FolderSelect } from './shelves/folder-select.tsx'
import { foldersIn } from './shelves/folder-tree.ts'

const LIBRARY_PAGE_SIZE = 120

interface PlaceViewProps {
  pieces: ReturnType<typeof usePieces>
  /**
   * Folder and collection counts are taken from this list, not from `shown`.
   */
  inScope: readonly LibraryItem[]
  shown: readonly LibraryItem[]
  place: Place
  search: string
  verdicts: ReadonlyMap<string, PieceVerdict>
  /** Whether each card has to say which wallet holds its piece. */
  hasManyWallets: boolean
  /**
   * Outside the folder view, a value here is what makes a `FolderBar` appear at all.
   */
  renaming: string | null
  /** The origins of the chosen pieces. */
  picked: ReadonlySet<string>
  onPick: Dispatch<SetStateAction<ReadonlySet<string>>>
  drop: DropActions
  onPlace: (place: Place) => void
  onRename: (folder: string | null) => void
  onNewFolder: () => void
  onPut: (origins: readonly string[], to: string | null | { isNew: true }) => void
  onOpen: (key: string) => void
}

/** Shows the folders and pieces at one place of the Library, and what can be done with the chosen pieces. */
export function PlaceView(props: PlaceViewProps) {
  const {
    pieces,
    inScope,
    shown,
    place,
    search,
    verdicts,
    hasManyWallets,
    picked,
    onPick,
    drop,
    onPlace,
    onPut,
    onOpen,
  } = props
  const tree = useLibraryTree()
  // The page count is stored with the listing it was made for, so a change of place or search
  // needs no effect to reset it.
  const [more, setMore] = useState({ of: '', pages: 1 })
  const { shelf, folder } = place
  // An undefined folder and a null one give different text here, "undefined" and "null", so the
  // top of the folders and a shelf never share a page count.
  const listing = `${shelf} ${place.collection} ${folder} ${search}`
  // A count made for another listing is ignored and the list starts at one page. If 3 pages were
  // opened here, another place still shows 1, and coming back shows 3 again unless "Show more" was
  // pressed in between.
  const pages = more.of === listing ? more.pages : 1
  const most = pages * LIBRARY_PAGE_SIZE
  // Zero or less means that everything in `shown` is visible: 250 pieces on 1 page leave 130, and
  // on 3 pages 250 - 360 gives -110.
  const left = shown.length - most

  // Drops picked origins that are no longer among the pieces, so they are neither counted nor
  // moved. The test is against `pieces.items` and not `shown`, so a choice outlasts a change of
  // place or search.
  const chosen = useMemo(() => {
    if (picked.size === 0) return picked
    return new Set(pieces.items.flatMap(({ origin }) => (picked.has(origin) ? origin : [])))
  }, [picked, pieces.items])
  // Working from `before` keeps this callback the same while the choice changes, and two quick
  // toggles both count.
  const choose = useCallback(
    (origin: string) =>
      onPick((before) => {
        // React compares state by identity, so the set is copied before it is changed. `delete`
        // returns false if the origin was absent, and then it is added: one call toggles.
        const next = new Set(before)
        if (!next.delete(origin)) next.add(origin)
        return next
      }),
    [onPick],
  )
  const folderNames = useMemo(() => new Map(tree.folders.map(({ id, name }) => [id, name])), [tree.folders])
  // Builds a card's small line from the parts that apply and drops the falsy ones. With no edition
  // text, mint number 7 and collection "Cats", the unfiltered collections shelf gives "#7 · Cats";
  // once a collection is selected, its name is left out.
  const lineOf = (item: LibraryItem): string => {
    const number = item.ordinal?.mintNumber
    // The folder's name is added only outside the folder view; within a folder it would say the
    // same on each card.
    const inside = folder === undefined && folderNames.get(tree.put[item.origin] ?? '')
    return [
      editionText(item) || (number != null && `#${number}`),
      shelf === 'collections' && !place.collection && item.collection,
      hasManyWallets && item.wallet,
      inside,
    ]
      .filter(Boolean)
      .join(' · ')
  }
  // Verdicts are looked up by `key`, while choosing and folders go by `origin`; the two must not
  // be swapped.
  const problemOf = ({ key }: LibraryItem) => {
    const verdict = verdicts.get(key)
    return isProblem(verdict) ? verdict?.why : undefined
  }
  // `folder` has three meanings: undefined is no folder view and gives no tiles, null is the top
  // level, and an id is that folder.
  const inside = folder === undefined ? [] : foldersIn(tree, folder)
  // Counts direct contents only: 4 pieces and 2 subfolders give 6, whatever the subfolders hold.
  const countIn = ({ id }: LibraryFolder) =>
    inScope.filter(({ origin }) => tree.put[origin] === id).length + foldersIn(tree, id).length
  // A folder that holds only other folders is not bare, so its tiles are still drawn.
  const isBare = shown.length === 0 && inside.length === 0

  return (
    <>
      {pieces.state && pieces.items.length > 0 && <SomePiecesUnread wallet={pieces.state} />}
      {folder !== undefined && <FolderBar {...props} folder={folder} />}
      {folder === undefined && props.renaming && <FolderBar {...props} folder={undefined} />}
      {chosen.size > 0 && (
        <div className={styles.chosen}>
          <b>{groupDigits(chosen.size)} chosen</b>
          <FolderSelect
            label="Move to"
            hint="Move to…"
            none="out of your folders"
            onChoose={(to) => onPut([...chosen], to)}
          />
          <Button kind="quiet" onClick={() => onPick(new Set(shown.map(({ origin }) => origin)))}>
            Choose all {groupDigits(shown.length)}
          </Button>
          <Button kind="quiet" onClick={() => onPick(new Set())}>
            Clear
          </Button>
        </div>
      )}
      {shelf === 'collections' && <Collections {...props} />}
      {(shelf === 'audio' || shelf === 'videos') && shown.length > 0 && (
        <div className={styles.row}>
          {shelf === 'audio' && (
            <Pill onClick={() => playList(shown.map(toPlayerItem))}>▶ Play all {groupDigits(shown.length)}</Pill>
          )}
          <Pill onClick={() => openPlayerApp()}>Open the Player</Pill>
        </div>
      )}
      {isBare ? (
        <Nothing {...props} />
      ) : (
        <Grid
          items={shown}
          most={most}
          lineOf={lineOf}
          problemOf={problemOf}
          chosen={chosen}
          onOpen={onOpen}
          onChoose={choose}
        >
          {inside.map((one) => (
            <FolderTile
              key={one.id}
              folder={one}
              count={countIn(one)}
              drop={drop}
              onOpen={(id) => onPlace({ folder: id })}
            />
          ))}
        </Grid>
      )}
      {left > 0 ? (
        <Button onClick={() => setMore({ of: listing, pages: pages + 1 })}>
          Show {Math.min(LIBRARY_PAGE_SIZE, left)} more ({groupDigits(left)} left)
        </Button>
      ) : (
        shelf === 'collections' &&
        place.collection && (
          <LoadMore
            pieces={pieces}
            inScope={inScope}
            collection={place.collection}
            onLoaded={() => setMore({ of: listing, pages: pages + 1 })}
          />
        )
      )}
    </>
  )
}

/**
 * Returns the wallet's key for a collection, and how many of its pieces are still to be loaded. `label` is the
 * collection's name in the Library.
 */
function leftOf(pieces: PlaceViewProps['pieces'], items: readonly LibraryItem[], label: string) {
  // The key can be derived only from an item with an `ordinal`, so one such item of the collection
  // has to be loaded already. Without one, nothing counts as left and no loading is offered.
  const first = items.find((item) => item.ordinal && item.folder === 'collections' && collectionOf(item) === label)
  const key = first?.ordinal ? keyOfCollection(first.ordinal) : ''
  return { key, left: key ? pieces.leftOf(key) : 0 }
}

function Collections({ pieces, inScope, place, onPlace }: PlaceViewProps) {
  // Totals include pieces not loaded yet: 100 loaded and 400 left show as 500. The largest
  // collection comes first, and equal totals are ordered by name.
  const counts = useMemo(() => {
    const found = new Map<string, number>()
    for (const item of inScope)
      if (item.folder === 'collections') found.set(collectionOf(item), (found.get(collectionOf(item)) ?? 0) + 1)
    return [...found]
      .map(([label, count]) => {
        const { left } = leftOf(pieces, inScope, label)
        return { label, count: count + left, left }
      })
      .sort((a, b) => b.count - a.count || a.label.localeCompare(b.label))
  }, [inScope, pieces])
  // A single collection needs no filter, unless part of it is still to be loaded: its pill sets
  // `place.collection`, without which `LoadMore` is not rendered.
  if (counts.length < 2 && !counts.some(({ left }) => left > 0)) return null
  return (
    <>
      <div className={styles.row}>
        <Pill pressed={!place.collection} onClick={() => onPlace({ shelf: 'collections' })}>
          All {counted(counts.length, 'collection')}
        </Pill>
        {counts.map(({ label, count }) => (
          <Pill
            key={label}
            pressed={place.collection === label}
            onClick={() => onPlace({ shelf: 'collections', collection: label })}
          >
            {label} {groupDigits(count)}
          </Pill>
        ))}
      </div>
      {!place.collection && counts.some(({ left }) => left > 0) && (
        <small>Big collections show a part at first. Open one to load the rest as you go.</small>
      )}
    </>
  )
}

interface LoadMoreProps extends Pick<PlaceViewProps, 'pieces' | 'inScope'> {
  collection: string
  onLoaded: () => void
}

/**
 * Rendered once the loaded pieces are all on show, so loading comes after paging.
 */
function LoadMore({ pieces, inScope, collection, onLoaded }: LoadMoreProps) {
  const { key, left } = leftOf(pieces, inScope, collection)
  const { busy, error, run } = useAction(async () => {
    // The page count grows only after the load succeeds. Without that extra page, new pieces past
    // the current limit would stay hidden behind "Show more"; if the load fails, `onLoaded` is not
    // reached.
    await pieces.loadMore(key)
    onLoaded()
  })
  // This return has to stay below `useAction`, because React needs the same hooks on each render.
  if (left === 0) return null
  return (
    <>
      <ErrorLine text={error} />
      <Button busy={busy} onClick={run}>
        {busy
          ? 'Loading…'
          : `Load ${groupDigits(Math.min(PAGE_OF_COLLECTION, left))} more (${groupDigits(left)} more ${collection} in your wallet)`}
      </Button>
    </>
  )
}

/**
 * Shown in place of an empty list: says that the wallets are being read, or why the list is empty and what to do about
 * it.
 */
function Nothing({ pieces, place: { folder }, search, onNewFolder }: PlaceViewProps): ReactNode {
  // Checked first, because an empty list says nothing about the wallets until they have been read.
  // An error replaces the spinner and offers another read.
  if (!pieces.state) {
    if (!pieces.error) return <Spinner label="Reading your wallets…" />
    return <Empty failed text={pieces.error} action={<Button onClick={() => void pieces.read()}>Try again</Button>} />
  }
  // Comes before the test for empty wallets, so the top of the folders explains folders even to a
  // user who holds nothing.
  if (folder === null) {
    return (
      <Empty
        title="Your own folders."
        text="Make one with ＋, then put anything from your Library in it: drag a piece onto a folder, or tick pieces and choose Move to. Folders can hold folders. A piece's name can be changed too: open it and rename it. Its name on chain stays as it was."
        action={
          <Button icon={<Icon name="add" size={16} />} onClick={onNewFolder}>
            Make a folder
          </Button>
        }
      />
    )
  }
  if (pieces.items.length === 0) {
    return (
      <NoPieces
        wallet={pieces.state}
        title="Nothing held by your wallets yet."
        text={
          <>
            <code>{pieces.address || 'no wallet open'}</code> Add a picture or any file, claim a meme in Quarfe, or
            publish a small app.
          </>
        }
      />
    )
  }
  // Trimmed, so that a search of spaces alone falls through to the folder messages.
  if (search.trim()) return <Empty text={`Nothing here matches “${search.trim()}”.`} />
  // Null was handled above, so a missing folder here means a shelf or the whole Library.
  if (!folder) return <Empty text="Nothing in this folder." />
  return (
    <Empty text="Nothing in this folder yet. Drag pieces onto it, or tick them anywhere in the Library and choose Move to." />
  )
}
