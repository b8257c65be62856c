/*
 * Draws collections and their pieces as one flat list of rows, so that a long wallet costs little
 * to show. The measured width of the container sets the number of columns, `rowsOf` turns the
 * groups into rows for that many columns, and `show` draws each row by its kind. Which groups are
 * open is the caller's state, changed through `onOpen`; which parts are shown past their limit is
 * kept here. The list works with heights computed up front, so the numbers here and the styles of
 * the rows have to agree.
 */
import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { PieceTile } from '#pieces/viewers/piece-tile.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Icon } from '#ui/icon.tsx'
import { LongList } from '#ui/lists/long-list.tsx'
import type { AssetItem } from '../items/item.ts'
import type { WalletLook } from '../wallets.ts'
import { type AssetRow, type Group, partKey, rowsOf } from './groups.ts'
import { firstPictures, ItemArt } from './item-art.tsx'
import styles from './piece-list.module.css'

/** About how wide a tile is, in rem. With large text, tiles are wider, and fewer of them stand side by side. */
const TILE_WIDTH = 7.5
/**
 * In pixels, like the measured width. `TILE_WIDTH` is in rem, so it is multiplied by the font size
 * before the two are added.
 */
const GAP = 12
const NAME_HEIGHT = 28
/**
 * Row heights in pixels by row kind. Rows of tiles are absent because their height depends on the
 * width.
 */
const HEIGHTS = { head: 62, tools: 60, wallet: 34, more: 58 }

interface PieceListProps {
  groups: readonly Group[]
  wallets: WalletLook
  /** The collections that the user opened (true) or closed (false), by label. */
  open: Readonly<Record<string, boolean>>
  onOpen: (group: Group, open: boolean) => void
  /** The row of tools above the pieces of an open group. */
  tools?: (group: Group) => ReactNode
  /**
   * Returns whether an item is picked, or undefined if it can't be picked. Only set while the user picks items to send,
   * sell or burn.
   */
  pickedOf?: (item: AssetItem) => boolean | undefined
  onPress: (item: AssetItem) => void
}

/** Shows collections with their pieces. Only the rows on the screen, and a few around them, are on the page. */
export function PieceList({ groups, wallets, open, onOpen, tools, pickedOf, onPress }: PieceListProps) {
  const place = useRef<HTMLDivElement>(null)
  // 0 means not measured yet. The list is left out until then, as a tile's height can't be
  // computed without a width.
  const [width, setWidth] = useState(0)
  // A layout effect runs before the browser paints, so the first width is known without a visible
  // empty frame. The observer then follows later changes of size.
  useLayoutEffect(() => {
    if (!place.current) return
    const watch = new ResizeObserver(([entry]) => entry && setWidth(Math.round(entry.contentRect.width)))
    setWidth(place.current.clientWidth)
    watch.observe(place.current)
    return () => watch.disconnect()
  }, [])
  const letter = Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || 16
  // A row of n tiles has n - 1 gaps, so one gap is added to the width before dividing. With 16px
  // text, 800px give 812 / 132 = 6.15, so 6 columns; 360px give 2, which is raised to 3. Above
  // 20px text the minimum is 2.
  const columns = Math.max(letter > 20 ? 2 : 3, Math.floor((width + GAP) / (TILE_WIDTH * letter + GAP)))
  const withTools = tools !== undefined
  // The keys from `partKey` of the parts whose limit of 300 pieces the user lifted.
  const [whole, setWhole] = useState<ReadonlySet<string>>(new Set())
  // Depends on `withTools` and not on `tools`, so a new function from the caller on each render
  // doesn't rebuild the rows.
  const rows = useMemo(
    () => rowsOf(groups, { chosen: open, whole, columns, withTools }),
    [groups, open, whole, columns, withTools],
  )
  // A square picture, the name and the gap below. With 360px and 3 columns: (360 - 24) / 3 + 28 +
  // 12 = 152.
  const tileHeight = (width - (columns - 1) * GAP) / columns + NAME_HEIGHT + GAP
  const show = (row: AssetRow) => {
    const { group } = row
    if (row.kind === 'head') return <Head group={group} open={row.open} onOpen={onOpen} />
    if (row.kind === 'tools') return tools?.(group)
    if (row.kind === 'wallet') {
      return (
        <p className={styles.wallet}>
          <i style={{ background: wallets.colourOf(row.sourceId) }} />
          {wallets.nameOf(row.sourceId)} {groupDigits(row.count)}
        </p>
      )
    }
    // Pressing the button adds this part's key to a new set; changing the old set in place would
    // not make React render again.
    if (row.kind === 'more') {
      return (
        <div className={styles.more}>
          Showing the first 300 of {groupDigits(row.count)}. Search or filter to narrow it down.
          <Pill onClick={() => setWhole(new Set([...whole, partKey(group.label, row.sourceId)]))}>Show all</Pill>
        </div>
      )
    }
    // Only rows of tiles are left here. A tile is disabled only if `pickedOf` is given and returns
    // undefined for its item, and it gets a wallet colour only in a group that spans several
    // wallets.
    return (
      <div className={styles.tiles} style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}>
        {row.items.map((item) => (
          <PieceTile
            key={item.key}
            name={item.name}
            picked={pickedOf?.(item)}
            disabled={pickedOf && pickedOf(item) === undefined}
            onPress={() => onPress(item)}
            art={
              <ItemArt item={item} colour={group.wallets.length > 1 ? wallets.colourOf(item.sourceId) : undefined} />
            }
          />
        ))}
      </div>
    )
  }
  return (
    <div ref={place}>
      {width > 0 && (
        <LongList
          label="Pieces by collection"
          items={rows}
          keyOf={({ key }) => key}
          height={({ kind }) => (kind === 'tiles' ? tileHeight : HEIGHTS[kind])}
          ahead={3}
        >
          {show}
        </LongList>
      )}
    </div>
  )
}

/**
 * Holds no state: a press reports the opposite of `open`, and the caller decides. The pile of
 * pictures is decoration for a closed group, so it is kept from focus and screen readers.
 */
function Head({ group, open, onOpen }: { group: Group; open: boolean; onOpen: PieceListProps['onOpen'] }) {
  const { label, items, wallets } = group
  return (
    <div className={styles.head}>
      {!open && (
        <span className={styles.pile} aria-hidden="true" inert>
          {firstPictures(items, 3).map((item) => (
            <ItemArt key={item.key} item={item} />
          ))}
        </span>
      )}
      <button
        type="button"
        aria-expanded={open}
        title={open ? 'Collapse this collection' : 'Open this collection'}
        onClick={() => onOpen(group, !open)}
      >
        <span>
          <b>{label}</b>
          {wallets.length > 1 && <small>in {groupDigits(wallets.length)} wallets</small>}
        </span>
        <small>{groupDigits(items.length)}</small>
        <Icon name={open ? 'fold' : 'open'} size={18} />
      </button>
    </div>
  )
}
