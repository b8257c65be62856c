/*
 * Draws a tray button and the panel it opens, with counts in named groups. Each opening raises a
 * counter that serves as the version of the reading, so `useRead` fetches again through
 * `readNetworkNumbers`. What arrives goes to `Numbers`, which picks the groups and hands their
 * lines to `Group` for formatting. Earlier numbers stay on screen while a new reading runs or
 * after it fails, with the error above them.
 */
import { Fragment, type ReactNode, useId, useState } from 'react'
import { timeOfDay } from '#common/texts/ages.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { ProgressBar, Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import { Sign } from '../home/signs.tsx'
import { type NetworkNumbers, readNetworkNumbers } from './network-numbers.ts'
import styles from './network-tray.module.css'
import panel from './panel.module.css'
import { useTray } from './use-tray.ts'

/** Shows how large the network is, as its index counts it. The numbers are read again each time the panel opens. */
export function NetworkTray() {
  const { open, setOpen, whole } = useTray()
  // How often the panel was opened. At 0 the key below is null, so nothing is read until the first
  // opening.
  const [looks, setLooks] = useState(0)
  const title = useId()
  // The key stays the same from one opening to the next and only the version changes. A new key
  // for each opening would make it a different reading, and the old numbers could no longer stand
  // in for it.
  const read = useRead(looks > 0 ? 'numbers' : null, readNetworkNumbers, { version: looks })
  // Only opening counts as a look; closing, here or with the Close button, leaves the counter
  // alone and starts no reading.
  const turn = () => {
    if (!open) setLooks(looks + 1)
    setOpen(!open)
  }
  // The ref spans the button and the panel together. Inside the panel, error and numbers can both
  // be in sight, while the spinner needs both to be absent.
  return (
    <div ref={whole} className={styles.tray}>
      <button type="button" title="the network in numbers" aria-expanded={open} onClick={turn}>
        <Sign name="numbers" size={16} />
      </button>
      {open && (
        <section role="dialog" aria-labelledby={title} className={panel.panel}>
          <header>
            <h2 id={title}>The network</h2>
            <IconButton label="Close" onClick={() => setOpen(false)}>
              <Icon name="close" size={18} />
            </IconButton>
          </header>
          {read.error && (
            <p role="status" className={styles.hint}>
              {read.error}
            </p>
          )}
          {read.data ? (
            <Numbers numbers={read.data} />
          ) : (
            !read.error && (
              <div className={styles.hint}>
                <Spinner label="Reading the numbers…" />
              </div>
            )
          )}
        </section>
      )}
    </div>
  )
}

/**
 * Numbers get their digits grouped, and strings are shown as they are, for values that the caller
 * has already formatted. Several counts are joined by a dot: a label with 5 and 2 reads "5 · 2".
 * The label is also the React key, so it must be unique within its group.
 */
type Line = readonly [label: string, ...counts: (number | string)[]]

interface GroupProps {
  name: string
  lines: readonly Line[]
  /**
   * Drawn below the list; the land group puts its progress bar here.
   */
  children?: ReactNode
}

const Group = ({ name, lines, children }: GroupProps) => (
  <section className={styles.group}>
    <h3>{name}</h3>
    <dl>
      {lines.map(([label, ...counts]) => (
        <Fragment key={label}>
          <dt>{label}</dt>
          <dd>{counts.map((count) => (typeof count === 'number' ? groupDigits(count) : count)).join(' · ')}</dd>
        </Fragment>
      ))}
    </dl>
    {children}
  </section>
)

/** Leaves out the groups that the index did not count. */
function Numbers({
  numbers: { numbers, members, vykHolders, land, inscribed, said, asOf },
}: {
  numbers: NetworkNumbers
}) {
  // Stays 0 without land or with no parcels, which also avoids a division by zero. 120 founded of
  // 100 parcels would be 120 percent and is capped at 100 for the bar, while the line of text
  // still says "120 of 100".
  const founded = land?.parcels ? Math.min(100, (100 * land.founded) / land.parcels) : 0
  // Members and holders stand in the first group though they are counted outside it, so they
  // disappear too when `numbers` is null.
  return (
    <>
      {numbers && (
        <Group
          name="Numbers"
          lines={[
            ['minted', numbers.minted],
            ['the next is', `#${groupDigits(numbers.current + 1)}`],
            ['members with a profile', members],
            ['Glimwick holders', vykHolders],
          ]}
        />
      )}
      {land && (
        <Group
          name="Land"
          lines={[
            ['districts surveyed', land.surveyed],
            ['landholders', land.owners],
            ['districts with deeds', land.districtsWithDeeds],
            ['plots founded', `${groupDigits(land.founded)} of ${groupDigits(land.parcels)}`],
          ]}
        >
          <ProgressBar label="plots founded" value={founded} />
        </Group>
      )}
      {inscribed && (
        <Group
          name="On the chain"
          lines={[
            ['memes · claimed', inscribed.memes, inscribed.memeClaims],
            ['collection pieces', inscribed.pieces],
            ['tods in the Den', inscribed.tods],
            ['caches · versions', inscribed.caches, inscribed.cacheVersions],
            ['.vyk names', inscribed.names],
          ]}
        />
      )}
      {said && (
        <Group
          name="Said"
          lines={[
            ['posts · boards', said.posts, said.boards],
            ['Dravo pages', said.pages],
            ['chat messages', said.chat],
            ['listings · classifieds', said.listings, said.classifieds],
            ['votes cast', said.votes],
          ]}
        />
      )}
      <p className={styles.hint}>as of {timeOfDay(asOf)} · counted by the index</p>
    </>
  )
}
