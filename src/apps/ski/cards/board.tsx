// Who came furthest: the trail map, and the first ten.
import { useMemo } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { mountainSkiers, type RankedSkier, type SkiBoard } from '#games/trail/ski-board.ts'
import { SkiMountain } from '#games/trail/ski-mountain.tsx'
import { whoLabel } from '#games/trail/who.ts'
import { personAt } from '#people/known-person.ts'
import { Face } from '#ui/people/face.tsx'
import { useFaces, useHolders } from '#ui/people/use-people.ts'
import type { Place } from '../runs/run-book.ts'
import styles from './cards.module.css'
import { MEDAL_NAMES, MedalPicture } from './medal.tsx'

const SHOWN = 10
const PLACES = [1, 2, 3] as const

export function Board({ board, me }: { board: SkiBoard | null; me: string | null }) {
  const skiers = useMemo(() => (board ? mountainSkiers(board) : []), [board])
  if (!board || board.best.length === 0) return null
  return (
    <div>
      <SkiMountain skiers={skiers} me={me ?? undefined} />
      <ol aria-label="The furthest" className={styles.board}>
        {board.best.slice(0, SHOWN).map((skier, at) => (
          <BoardRow key={skier.addr} skier={skier} place={at + 1} isMe={skier.addr === me} />
        ))}
      </ol>
    </div>
  )
}

function BoardRow({ skier, place, isMe }: { skier: RankedSkier; place: number; isMe: boolean }) {
  const [faces, holders] = [useFaces(), useHolders()]
  const medal = PLACES.find((one) => one === place)
  const who = whoLabel(skier)
  const person = personAt(skier.addr, faces, holders)
  return (
    <li aria-current={isMe || undefined}>
      <span className={styles.place}>
        {medal ? <MedalPicture place={medal} title={MEDAL_NAMES[medal]} /> : `${place}.`}
      </span>
      <Face pic={person?.pic ?? null} name={who} ring={person?.ring} size={32} />
      <span className={styles.who}>
        <b>{who}</b>
        {PLACES.map((kind) => (
          <Won key={kind} place={kind} count={skier.medals?.[kind - 1] ?? 0} />
        ))}
        {skier.online && <small>on the slope</small>}
      </span>
      <span className={styles.far}>district {groupDigits(skier.best)}</span>
    </li>
  )
}

/** Medals of one kind that somebody has won. */
const Won = ({ place, count }: { place: Place; count: number }) =>
  count > 0 && (
    <span className={styles.won}>
      <MedalPicture place={place} title={`${groupDigits(count)} ${MEDAL_NAMES[place].toLowerCase()}`} />
      {count > 1 && `×${groupDigits(count)}`}
    </span>
  )
