/*
 * Draws one tab of pieces, from the filters at the top to the dialogs at the end. `items` are
 * narrowed by the filters to `shown`, which is grouped by collection and given to the list. A
 * press on a piece opens its details, picks it or marks it for burning, depending on the mode.
 * Filters, opened groups and the burn selection come from `browsing` and the picks from `picking`,
 * while the open dialogs are local state.
 */
import { useEffect, useMemo, useState } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import type { CollectionRecord, Piece, PublicSource, WalletState } from '#common/types/wallet.ts'
import { BuyCollectionDialog } from '#pieces/bulk/buy-collection-dialog.tsx'
import { ArtThumb } from '#pieces/viewers/art-thumb.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Empty } from '#ui/empty.tsx'
import { Icon } from '#ui/icon.tsx'
import { Notice } from '#ui/notice.tsx'
import { useBackKey } from '#ui/page/use-back-key.ts'
import { NoPieces, type PiecesRead, SomePiecesUnread } from '#ui/reading/no-pieces.tsx'
import { BurnBar, BurnWarning } from './burning/burn-tools.tsx'
import { worthKeeping } from './burning/burnable.ts'
import { PieceDetail } from './detail/piece-detail.tsx'
import { useProof } from './detail/use-proof.ts'
import type { AssetItem } from './items/item.ts'
import type { Picking } from './picking/use-picking.ts'
import { filtersOn, readAhead, shownItems } from './shown/filters.ts'
import { FindTools } from './shown/find-tools.tsx'
import { GroupTools } from './shown/group-tools.tsx'
import { byLabel, groupsOf } from './shown/groups.ts'
import { PieceList } from './shown/piece-list.tsx'
import styles from './shown/tools.module.css'
import type { Browsing } from './shown/use-browsing.ts'
import type { WalletLook } from './wallets.ts'

interface PieceTabProps {
  kind: 'ordinals' | 'zevizo'
  wallet: PiecesRead
  /**
   * Pass the same array as long as the items are unchanged. The groups and labels are cached by
   * the array itself, so a new array on each render would rebuild them and run the `readAhead`
   * effect again.
   */
  items: readonly AssetItem[]
  /** All ordinals, even if this tab shows Sigils. */
  all: readonly AssetItem[]
  pieces: readonly Piece[]
  collections: readonly CollectionRecord[]
  sources: readonly PublicSource[]
  wallets: WalletLook
  picking: Picking
  /**
   * Owned by the parent, so these choices do not depend on this component staying mounted.
   */
  browsing: Browsing
  /** Whether to leave out the tools for finding, picking and burning. */
  simple: boolean
  onState: (state: WalletState) => void
}

/**
 * The texts for a tab without items, by `kind`; an entry is spread into the props of `NoPieces`.
 */
const NOTHING = {
  ordinals: {
    title: 'No ordinals found',
    text: 'Inscriptions held by any wallet appear here, grouped by collection.',
  },
  zevizo: {
    title: 'No Sigil assets found',
    text: 'Twetch Zevizo and other Sigil collectibles appear here, and in the Zevizo app with your Twetch accounts.',
  },
}

/**
 * React calls a ref with null when the element goes away, hence the `?.`. Defined outside the
 * component, the function stays the same between renders, so React calls it when the notice is
 * mounted and not on each redraw. The notice's `key` is its text, so a different message mounts
 * again and scrolls again.
 */
const showIt = (place: HTMLElement | null) => place?.scrollIntoView({ block: 'center' })

/** Shows pieces by collection. Unless `simple` is set, the user can also find, pick and burn them here. */
export function PieceTab(props: PieceTabProps) {
  const { kind, wallet, items, all, pieces, collections, sources, wallets, picking, simple, onState } = props
  const isSigil = kind === 'zevizo'
  const { filters, setFilters, open, setOpen, burning, setBurning, burned, setBurned } = props.browsing
  const [selected, setSelected] = useState<AssetItem | null>(null)
  const [many, setMany] = useState('')
  const [buying, setBuying] = useState<{ id: string; label: string } | null>(null)
  const proof = useProof()
  /** While pieces are checked or burned, presses on pieces do nothing, and the burn mode can't be left. */
  const [isBurning, setIsBurning] = useState(false)
  // Going back leaves burn mode, except while `isBurning` is set.
  useBackKey(burning !== null, () => !isBurning && setBurning(null))

  // Taken from all items, not from `shown`, so the menus keep offering collections that a filter
  // hides at the moment.
  const members = byLabel(items)
  const labels = useMemo(() => [...members.keys()].sort(), [members])
  // If no item is filtered out this is `items` itself, so `groupsOf` finds its cached groups.
  const shown = useMemo(() => shownItems(items, filters), [items, filters])
  const groups = groupsOf(shown)
  // What `readAhead` returns becomes the cleanup of the effect. A simple view has no search, so it
  // skips this.
  useEffect(() => (simple ? undefined : readAhead(items)), [simple, items])

  // Replaces the traits of one collection and keeps those of the others. An empty record counts as
  // no filter.
  const setTraits = (label: string, traits: Readonly<Record<string, string>>) =>
    setFilters((before) => ({ ...before, traits: { ...before.traits, [label]: traits } }))
  // The order of the checks decides what a press means: burning comes before picking, and details
  // open only when neither mode is on.
  const press = (item: AssetItem) => {
    if (isBurning) return
    if (burning) {
      if (worthKeeping(item)) return
      // Works on a copy, since React would not notice a change inside the same set. `delete`
      // returns false for a missing key, so the press toggles: with a and b selected, pressing b
      // leaves a, and pressing c gives a, b and c.
      const next = new Set(burning)
      if (!next.delete(item.key)) next.add(item.key)
      return setBurning(next)
    }
    // In picking mode, a press on a piece that can't be transferred does nothing; it does not open
    // the details either.
    if (picking.on) return item.transferable && picking.toggle(item)
    setSelected(item)
  }
  // Undefined means that the piece can't be chosen in this mode, while false means that it can but
  // is not. The conditions must match those in `press`, or a piece would look selectable and not
  // react.
  const pickedOf = (item: AssetItem) => {
    if (burning) return worthKeeping(item) ? undefined : burning.has(item.key)
    return item.transferable ? picking.picked.has(item.key) : undefined
  }
  // Built from `shown`, so the pick buttons respect the filters. "Pick the first 3" takes the
  // first three of this array, and a number above its length takes them all. Both buttons replace
  // earlier picks.
  const pickable = useMemo(
    () => (picking.on ? shown.filter(({ transferable }) => transferable) : []),
    [picking.on, shown],
  )
  // Counts the collection, the wallet and each chosen trait, but not the search text.
  const on = filtersOn(filters)

  return (
    <>
      {!simple && (items.length > 0 || picking.on || burned) && (
        <div className={styles.tools}>
          <FindTools
            filters={filters}
            onFilters={setFilters}
            labels={labels}
            wallets={sources.map(({ id, label }) => [id, label] as const)}
          >
            {!isSigil && !burning && (
              <Pill
                pressed={picking.on}
                onClick={() => {
                  // Also empties the picks, both on entering and on leaving the mode.
                  picking.toggleMode()
                  setBurned(null)
                }}
              >
                <Icon name="done" size={16} />
                {picking.on ? 'Done picking' : 'Select many'}
              </Pill>
            )}
            {!picking.on && (
              <Pill
                pressed={burning !== null}
                disabled={isBurning}
                onClick={() => {
                  // Null means that burn mode is off, while an empty set means that it is on with
                  // nothing selected yet. An empty set is truthy, so the checks on `burning` hold
                  // from the start.
                  setBurning(burning ? null : new Set())
                  setBurned(null)
                }}
              >
                <Icon name="burn" size={16} />
                {burning ? 'Cancel burning' : 'Burn junk for satoshis'}
              </Pill>
            )}
          </FindTools>
          {picking.on && (
            <div className={styles.row}>
              <Pill onClick={() => picking.pickOnly(pickable)}>Pick all shown ({groupDigits(pickable.length)})</Pill>
              <Field
                label="How many to pick"
                hideLabel
                placeholder="how many"
                inputMode="numeric"
                autoComplete="off"
                className={styles.many}
                value={many}
                onChange={(value) => setMany(value.replace(/\D/g, ''))}
              />
              <Pill disabled={!(Number(many) > 0)} onClick={() => picking.pickOnly(pickable.slice(0, Number(many)))}>
                Pick the first {many}
              </Pill>
            </div>
          )}
          {burning && <BurnWarning shown={shown} onSelect={setBurning} />}
          {burned && (
            // Scroll to this notice: the user may be far down a long list.
            <div key={burned} ref={showIt}>
              <Notice>{burned}</Notice>
            </div>
          )}
          <p className={styles.count}>
            Showing {groupDigits(shown.length)} of {groupDigits(items.length)}
            {on > 0 && ` · ${counted(on, 'filter')} on`}
          </p>
        </div>
      )}
      {items.length === 0 ? <NoPieces wallet={wallet} {...NOTHING[kind]} /> : <SomePiecesUnread wallet={wallet} />}
      {items.length > 0 && shown.length === 0 && (
        <Empty title="Nothing matches" text="Try a different search, or clear the filters." />
      )}
      {shown.length > 0 && (
        <PieceList
          groups={groups}
          wallets={wallets}
          open={open}
          onOpen={({ label }, isOpen) => {
            // From now on this choice overrides the default, which depends on the size of the
            // group.
            setOpen((before) => ({ ...before, [label]: isOpen }))
            // The trait menus are drawn only in an open group. Closing it drops its traits, so
            // that no filter stays on without its menu in view.
            if (!isOpen && filters.traits[label]) setTraits(label, {})
          }}
          pickedOf={picking.on || burning ? pickedOf : undefined}
          onPress={press}
          tools={
            simple
              ? undefined
              : (group) => (
                  <GroupTools
                    group={group}
                    members={members.get(group.label) ?? []}
                    collections={collections}
                    traits={filters.traits[group.label] ?? {}}
                    onTraits={(traits) => setTraits(group.label, traits)}
                    onPickAll={picking.on && !isSigil ? picking.add : undefined}
                    onBuy={isSigil ? undefined : (id) => setBuying({ id, label: group.label })}
                  />
                )
          }
        />
      )}
      {burning && (
        <BurnBar
          items={all}
          pieces={pieces}
          selected={burning}
          onBusy={setIsBurning}
          onState={onState}
          onDone={(said) => {
            // A set message also keeps the tools on screen when no items are left, so the user can
            // still read it.
            setBurned(said)
            setBurning(null)
          }}
        />
      )}
      {selected && (
        <PieceDetail
          item={selected}
          isSigil={isSigil}
          proof={proof}
          onState={onState}
          onClose={() => setSelected(null)}
          onTrait={({ name, value }) => {
            const { collection } = selected
            // Narrows the list to this collection and to this single trait, dropping other traits
            // chosen for the collection. Search text and wallet stay as they were.
            setFilters((before) => ({
              ...before,
              collection,
              traits: { ...before.traits, [collection]: { [name]: value } },
            }))
            setSelected(null)
          }}
        />
      )}
      {buying && (
        <BuyCollectionDialog
          collectionId={buying.id}
          collection={buying.label}
          onClose={() => setBuying(null)}
          onState={onState}
          Thumb={ArtThumb}
        />
      )}
    </>
  )
}
