/*
 * Draws a dialog with emoji in groups, a search field and a footer that names the emoji under the
 * pointer. The text in the field decides what the body shows: the groups while findEmoji returns
 * null, otherwise one grid of matches. Clicks and pointer moves are handled on the body, which
 * reads the emoji from the data-emoji attribute that Grid puts on its buttons. The buttons for the
 * groups and the scroll position both set the active group, and they rely on the sections standing
 * in the same order as the groups.
 */
import { type SyntheticEvent, useDeferredValue, useRef, useState } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { Search } from '#ui/controls/search.tsx'
import { Icon } from '#ui/icon.tsx'
import { useLayer } from '../box/layers.ts'
import styles from './picker.module.css'
import {
  EMOJI_COUNT,
  EMOJI_GROUPS,
  type Emoji,
  type EmojiGroup,
  emojiNameOf,
  findEmoji,
  readRecentEmoji,
  rememberEmoji,
} from './table.ts'

interface EmojiPickerProps {
  label?: string
  onPick: (emoji: string) => void
  onClose: () => void
}

/** How many emoji of a group to draw at first, so that the picker opens fast. The others follow right after. */
const FIRST = 80

/**
 * Puts the recent emoji first, as a group of their own. Without any, the group is left out, so
 * there is no empty section.
 */
function shownGroups(): readonly EmojiGroup[] {
  const recent = readRecentEmoji().map((emoji): Emoji => [emoji, emojiNameOf(emoji)])
  if (recent.length === 0) return EMOJI_GROUPS
  return [{ id: 'recent', name: 'Frequently used', icon: '🕘', list: recent }, ...EMOJI_GROUPS]
}

/** Lets the user pick emoji. Stays open after a pick, until its caller closes it. */
export default function EmojiPicker({ label = 'Emoji', onPick, onClose }: EmojiPickerProps) {
  // Computed once, when the picker opens. Picks made while it is open therefore don't move the
  // emoji about under the pointer.
  const [groups] = useState(shownGroups)
  const [query, setQuery] = useState('')
  const [active, setActive] = useState(groups[0]?.id)
  const [hovered, setHovered] = useState<string | null>(null)
  const body = useRef<HTMLDivElement>(null)
  // False in the first render, then true in a render that React does in the background. Until then
  // only the first two groups have a grid, with at most 80 emoji each.
  const isWhole = useDeferredValue(true, false)
  // The field shows each typed letter at once, while the slower grid may lag behind. null means
  // that there is no search, and an empty list that nothing matched.
  const found = findEmoji(useDeferredValue(query))
  useLayer(onClose)

  // Read from the page on each call, because the sections are gone while search results are shown.
  const sections = () => [...(body.current?.querySelectorAll('section') ?? [])]
  const goTo = (id: string) => {
    const section = sections()[groups.findIndex((group) => group.id === id)]
    if (section && body.current) body.current.scrollTop = section.offsetTop
    setActive(id)
  }
  // Marks the last group whose top is at most 8px below the upper edge. With tops at 0, 400 and
  // 900 and a scroll position of 395, the limit is 403, so the second group is active. If no top
  // qualifies, -1 becomes 0, the first group.
  const onScroll = () => {
    if (found || !body.current) return
    const { scrollTop } = body.current
    const at = sections().findLastIndex(({ offsetTop }) => offsetTop <= scrollTop + 8)
    setActive(groups[Math.max(0, at)]?.id)
  }
  // The target may be something inside a button, so this looks upwards for the attribute. Gaps and
  // headings give null, which pick ignores and which clears the footer.
  const emojiAt = ({ target }: SyntheticEvent) =>
    target instanceof Element ? (target.closest<HTMLElement>('[data-emoji]')?.dataset.emoji ?? null) : null
  const pick = (event: SyntheticEvent) => {
    const emoji = emojiAt(event)
    if (!emoji) return
    rememberEmoji(emoji)
    onPick(emoji)
  }

  // The height hint of a section counts rows of eight: 20 emoji make 3 rows, so 3 * 44 + 24 =
  // 156px. It comes from the full list, so it is the same before and after the remaining emoji are
  // drawn.
  return (
    <section role="dialog" aria-label={label} className={styles.picker}>
      <header>
        <Search label="Find an emoji" placeholder="Find the perfect emoji" value={query} onChange={setQuery} />
        <IconButton label="Close" onClick={onClose}>
          <Icon name="close" size={18} />
        </IconButton>
      </header>
      {!found && (
        <nav aria-label="Groups">
          {groups.map(({ id, name, icon }) => (
            <button
              key={id}
              type="button"
              title={name}
              aria-label={name}
              aria-current={id === active || undefined}
              onClick={() => goTo(id)}
            >
              {icon}
            </button>
          ))}
        </nav>
      )}
      {/* One listener for nearly two thousand buttons. */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the buttons in it are pressed. */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: a key on a button is a click. */}
      <div
        ref={body}
        className={found ? `${styles.body} ${styles.found}` : styles.body}
        onClick={pick}
        onScroll={onScroll}
        onPointerOver={(event) => setHovered(emojiAt(event))}
        onPointerLeave={() => setHovered(null)}
      >
        {found ? (
          <Grid list={found} />
        ) : (
          groups.map(({ id, name, list }, at) => (
            <section key={id} style={{ containIntrinsicHeight: `auto ${Math.ceil(list.length / 8) * 44 + 24}px` }}>
              <h3>{name}</h3>
              {(isWhole || at < 2) && <Grid list={isWhole ? list : list.slice(0, FIRST)} />}
            </section>
          ))
        )}
        {found?.length === 0 && <p>No emoji by that name.</p>}
      </div>
      <small aria-hidden="true">
        {hovered ? (
          <>
            <b>{hovered}</b> {codeOf(emojiNameOf(hovered))}
          </>
        ) : (
          `${EMOJI_COUNT.toLocaleString()} emoji`
        )}
      </small>
    </section>
  )
}

/** ":thumbs_up:" */
const codeOf = (name: string): string => `:${name.replace(/\s+/g, '_')}:`

/**
 * The emoji serves as the key, so a list must not hold the same one twice. The buttons have no
 * handlers of their own and work only inside an element that reads data-emoji.
 */
const Grid = ({ list }: { list: readonly Emoji[] }) => (
  <div className={styles.grid}>
    {list.map(([emoji, name]) => (
      <button key={emoji} type="button" title={codeOf(name)} aria-label={name} data-emoji={emoji}>
        {emoji}
      </button>
    ))}
  </div>
)
