/*
 * Draws the library page and holds the state its parts share: the place, the search text, the open
 * piece, the picked pieces, the question about burning and the last news. Pieces and folders come
 * from hooks, get the user's own names, pass through the wallet scope and the order, and are then
 * narrowed by place, search and the problem filter before PlaceView draws them. The parts report
 * back through goTo, put, open and the setters, and each change starts that path again. An open
 * piece or the adding page covers the shelves, which stay mounted behind it.
 */
import { useCallback, useEffect, useMemo, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import { forgetUnfiledMeta } from '#pieces/facts/meta.ts'
import { SHELVES } from '#pieces/facts/shelves.ts'
import { AdSlot } from '#ui/ads/ad-slot.tsx'
import { Button } from '#ui/controls/button.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { useTell } from '#ui/use-work.ts'
import { AddPage } from './adding/add-page.tsx'
import { BurnAsk, ProblemNotice } from './burning.tsx'
import {
  folderPath,
  freeFolderName,
  makeFolder,
  moveFolder,
  putInFolder,
  switchLibraryIdentity,
  useLibraryTree,
} from './data/folders.ts'
import { type LibraryItem, withOwnNames } from './data/items.ts'
import { type LibraryNews, useDoing } from './data/news.ts'
import { type Place, readAhead, shownItems } from './data/shown.ts'
import { ALL_WALLETS, useOrder } from './data/use-order.ts'
import { usePieces } from './data/use-pieces.ts'
import { isProblem, useVerdicts } from './data/use-verdicts.ts'
import { ForSale } from './for-sale.tsx'
import styles from './library.module.css'
import { NewsLine } from './news-line.tsx'
import { PieceSheet } from './piece/piece-sheet.tsx'
import { PlaceView } from './place-view.tsx'
import type { DropActions } from './shelves/drag.ts'
import { Shelves } from './shelves/shelves.tsx'
import { Tools } from './tools.tsx'

/** The pieces that the wallets hold, on shelves and in the user's own folders. */
export default function Library() {
  const pieces = usePieces()
  const tree = useLibraryTree()
  const { verdicts, forget, stillNotReal } = useVerdicts(pieces.items)
  // An empty place means everything. A folder of null means the top of the user's folders, while
  // undefined means that no folder is meant, so the two must not be mixed up.
  const [place, setPlace] = useState<Place>({})
  const [search, setSearch] = useState('')
  // Holds the key and not the piece, so the sheet draws the newest reading of it. If the key is no
  // longer in the list, no piece is found and the sheet goes away.
  const [opened, setOpened] = useState<string | null>(null)
  const [renaming, setRenaming] = useState<string | null>(null)
  const [picked, setPicked] = useState<ReadonlySet<string>>(new Set())
  const [onlyProblems, setOnlyProblems] = useState(false)
  // The pieces that the question is about, fixed when it opens. Verdicts that arrive later do not
  // change what the user is asked. Null means that there is no question.
  const [burning, setBurning] = useState<readonly LibraryItem[] | null>(null)
  /** Whether the page for adding a file is open; null until it was opened for the first time. */
  const [isAdding, setIsAdding] = useState<boolean | null>(null)
  /** Goes up when the user presses a tag. The search field then starts again, with the tag in it. */
  const [tagged, setTagged] = useState(0)
  const [news, setNews] = useState<LibraryNews | null>(null)
  const tell = useTell(setNews)
  const work = useDoing(tell)

  // Runs once at the start and again at each signer event. The result of listen is returned so
  // that React ends the listening when the page goes away.
  useEffect(() => {
    void switchLibraryIdentity()
    return listen('quenrix:signer', () => void switchLibraryIdentity())
  }, [])
  // A folder can disappear while it is open: it may be removed on another device, or belong to another identity.
  const isGone = place.folder && !tree.folders.some(({ id }) => id === place.folder)
  // Only the derived place changes, not the state. If the missing folder comes back into the tree,
  // the user is in it again.
  const here: Place = isGone ? { folder: null } : place

  const named = useMemo(() => withOwnNames(pieces.items, tree.names), [pieces.items, tree.names])
  // What readAhead returns is handed to React as the cleanup of this effect, so keep the arrow
  // without braces.
  useEffect(() => readAhead(named), [named])
  const order = useOrder(named)
  const { inScope, sorted } = order
  // Counted over the whole wallet scope and not over what is shown, so the number stays the same
  // whatever shelf or search is active.
  const problems = useMemo(() => inScope.filter(({ key }) => isProblem(verdicts.get(key))), [inScope, verdicts])
  const { shelf, collection, folder } = here
  const shown = useMemo(() => {
    const only = onlyProblems ? ({ key }: LibraryItem) => isProblem(verdicts.get(key)) : undefined
    // Built again from its three parts because a vanished folder makes a new object in each
    // render, which would defeat the memo. The folder is compared with undefined so that null
    // survives: a plain truth test would turn the top of the folders into everything.
    const at: Place = {
      ...(shelf && { shelf }),
      ...(collection && { collection }),
      ...(folder !== undefined && { folder }),
    }
    return shownItems(sorted, { place: at, search, put: tree.put, only })
  }, [sorted, shelf, collection, folder, search, tree.put, onlyProblems, verdicts])

  // Waits for the first state of the pieces. Before that no shelf has pieces, and the user would
  // be thrown out of it too early.
  const isEmptyShelf = pieces.state && shelf && !inScope.some((item) => item.folder === shelf)
  // A shelf can run empty while it is open, for example when its last piece was sent or the wallet
  // scope changed. The user then lands in everything.
  useEffect(() => {
    if (isEmptyShelf) setPlace({})
  }, [isEmptyShelf])

  // Going somewhere closes the open piece and ends the problem filter, but keeps the search text.
  const goTo = useCallback((next: Place) => {
    setPlace(next)
    setOpened(null)
    setOnlyProblems(false)
  }, [])
  /** Makes a folder, and lets the user name it. Returns its id, or null if there are too many folders. */
  const newFolder = (parent: string | null): string | null => {
    // makeFolder throws when it cannot make one. The message then becomes bad news, and the null
    // tells the callers to stop. On success the new folder goes straight into renaming.
    try {
      const id = makeFolder(freeFolderName(parent), parent)
      setRenaming(id)
      return id
    } catch (error) {
      tell({ tone: 'bad', text: messageOf(error) })
      return null
    }
  }
  // Makes the folder inside the open one, or at the top if none is open, and then shows that
  // parent so that the new folder is in view. After a failure the user stays where they are.
  const openNewFolder = () => {
    const parent = folder ?? null
    if (newFolder(parent)) goTo({ folder: parent })
  }
  const put = (origins: readonly string[], to: string | null | { isNew: true }, parent: string | null = null) => {
    // The test for null comes first because typeof null is also 'object'. Without it, taking
    // pieces out of the folders would make a new one.
    const id = to !== null && typeof to === 'object' ? newFolder(parent) : to
    // There was no room for a new folder, so the pieces stay where they are.
    if (id === null && to !== null) return
    putInFolder(origins, id)
    setPicked(new Set())
    // The last part of the path is the folder itself. Three pieces put into Songs give "Moved 3
    // into Songs.", and one piece with a target of null gives "Took it out of your folders."
    const name = id && folderPath(id).at(-1)?.name
    const many = origins.length === 1 ? '' : `${origins.length} `
    const text = name ? `Moved ${many || 'it '}into ${name}.` : `Took ${many || 'it '}out of your folders.`
    tell({ tone: 'good', text })
  }
  const drop: DropActions = { onPieces: (origins, id) => put(origins, id), onFolder: moveFolder }
  /** Opens a piece, and clears the message about the last action. */
  const open = useCallback(
    (key: string) => {
      tell(null)
      setOpened(key)
    },
    [tell],
  )
  // For a piece that has left or was listed: the sheet closes and a new reading is asked for.
  const done = () => {
    setOpened(null)
    pieces.readSoon()
  }
  const openFolder = folder ? tree.folders.find(({ id }) => id === folder) : undefined

  const item = opened === null ? undefined : named.find(({ key }) => key === opened)
  // The key listener exists only while a piece is open, and it is removed when the piece closes or
  // another one opens.
  useEffect(() => {
    if (opened === null) return
    const close = (event: KeyboardEvent) => {
      // If a question is open over the sheet, Escape closes only the question.
      if (event.key === 'Escape' && !event.defaultPrevented && !document.querySelector('dialog[open]')) setOpened(null)
    }
    window.addEventListener('keydown', close)
    return () => window.removeEventListener('keydown', close)
  }, [opened])
  const line = <NewsLine news={news} onShow={open} onClear={() => tell(null)} />
  // After a burn, both the sheet and the problem filter are closed, since the pieces they showed
  // may be gone.
  const question = burning && (
    <BurnAsk
      pieces={burning}
      stillNotReal={stillNotReal}
      work={work}
      onState={pieces.take}
      onDone={() => {
        setOpened(null)
        setOnlyProblems(false)
      }}
      onClose={() => setBurning(null)}
    />
  )

  // The label of the way back, from the narrowest place to the widest: the open folder's name,
  // then the top of the folders, then the shelf's name, then everything.
  const from =
    openFolder?.name ??
    (folder === null ? 'Your folders' : SHELVES.find(({ id }) => id === shelf)?.name) ??
    'Everything'
  // A piece can be opened from the news line while the adding page is open. The piece then has the
  // header and the adding page goes out of sight, but it stays mounted and returns when the piece
  // closes.
  const isCovered = item !== undefined || isAdding === true
  return (
    <>
      {item ? (
        <AppTop title={from} back={from} onBack={() => setOpened(null)} />
      ) : isAdding ? (
        <AppTop title="Library" back="Close" onBack={() => setIsAdding(false)} />
      ) : (
        <AppTop title="Library" />
      )}
      {item && (
        <Page>
          {line}
          <PieceSheet
            item={item}
            verdict={verdicts.get(item.key)}
            work={work}
            renaming={renaming}
            onRename={setRenaming}
            onPut={(to) => put([item.origin], to)}
            onTag={(tag) => {
              setSearch(tag)
              setTagged(tagged + 1)
              setOpened(null)
            }}
            onBurn={() => setBurning([item])}
            onDone={done}
          />
        </Page>
      )}
      {isAdding !== null && (
        <AddPage
          isInSight={isAdding && !item}
          folder={openFolder}
          feePerKb={pieces.state?.settings.feePerKb ?? 0}
          tell={tell}
          onAdded={(said) => {
            setIsAdding(false)
            tell(said)
            pieces.readSoon()
          }}
        >
          {isAdding && line}
        </AddPage>
      )}
      {/* Hide the shelves instead of removing them, so that the user comes back to the same place on the same
          shelf. */}
      <div className={styles.library} hidden={isCovered}>
        <Tools
          key={tagged}
          items={named}
          order={order}
          search={search}
          onSearch={setSearch}
          onLookAgain={() => {
            // The remembered facts and verdicts are let go first, and the reading starts last.
            forgetUnfiledMeta(pieces.items.map(({ origin }) => origin))
            forget()
            void pieces.read()
          }}
        />
        <Shelves
          items={inScope}
          isBare={pieces.state !== null && pieces.items.length === 0}
          place={here}
          onPlace={goTo}
          onNewFolder={openNewFolder}
          drop={drop}
        />
        <div className={styles.main}>
          <AdSlot slot="library-top" />
          {!isCovered && line}
          {problems.length > 0 && !burning && (
            <ProblemNotice
              count={problems.length}
              isOn={onlyProblems}
              busy={work.doing !== null}
              onShow={() => {
                // The filter works on top of the place. Without this reset, only the problems on
                // the open shelf or in the open folder would show, fewer than the notice counts.
                setPlace({})
                setOnlyProblems(!onlyProblems)
              }}
              onBurn={() => setBurning(problems)}
            />
          )}
          {!shelf && folder === undefined && !onlyProblems && <ForSale work={work} onDone={pieces.readSoon} />}
          <PlaceView
            pieces={pieces}
            inScope={inScope}
            shown={shown}
            place={here}
            search={search}
            verdicts={verdicts}
            hasManyWallets={order.scope === ALL_WALLETS && order.walletIds.length > 1}
            renaming={renaming}
            picked={picked}
            onPick={setPicked}
            drop={drop}
            onPlace={goTo}
            onRename={setRenaming}
            onNewFolder={openNewFolder}
            onPut={(origins, to) => put(origins, to, folder ?? null)}
            onOpen={open}
          />
        </div>
        <Button
          kind="main"
          className={styles.add}
          onClick={() => {
            // The adding page shows the same news line, so old news is cleared before it opens.
            tell(null)
            setIsAdding(true)
          }}
        >
          {openFolder ? `+ Add to ${openFolder.name}` : '+ Add'}
        </Button>
      </div>
      {question}
    </>
  )
}
