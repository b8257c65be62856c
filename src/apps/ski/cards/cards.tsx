// The cards over the slope: before a run, while it is paused, and after it.
import type { ReactNode } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { isThumbed } from '#common/thumbed.ts'
import { MEDAL_NAMES, MedalPicture } from '#games/pixels/medal.tsx'
import { Button } from '#ui/controls/button.tsx'
import { readingClock } from '#ui/reading/reading-texts.ts'
import type { GameState } from '../game.ts'
import type { Medal, RunResult } from '../runs/run-book.ts'
import { Board } from './board.tsx'
import styles from './cards.module.css'

const Card = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title} className={styles.card}>
    <h2>{title}</h2>
    {children}
  </section>
)

const BY_THUMB = 'Point with your finger where to go, and tap Jump.'
const BY_HAND =
  'Point with the mouse where to go, and click to jump. Or the keys: left and right to turn, down to go straight, up to slow, the space bar to jump, Shift to tuck for speed. On a phone, point with your finger and tap Jump.'

interface CardProps {
  state: Pick<GameState, 'board' | 'noWallet'>
  me: string | null
  onSki: () => void
}

export const ReadyCard = ({ state: { board }, me, onSki }: CardProps) => (
  <Card title="Velmora Downhill">
    <p>
      Ski out from Genesis, a district of slope for each block, through whatever the land is there. An avalanche comes
      down behind you and it gets faster. Go through the gates and land tricks to gain ground on it. How far you get is
      marked on the map of Velmora, and a run that ends in the top three wins a gold, silver or bronze medal. Your
      wallet writes each run on chain, for less than a cent.
    </p>
    <Button wide kind="main" onClick={onSki}>
      Ski
    </Button>
    <p className={styles.hint}>
      {isThumbed() ? BY_THUMB : BY_HAND} Your own jump clears rocks, holes and ice, not trees. Ramps throw you high:
      jump again up there for a trick, and finish it before you land. After a fall you get a moment to ski clear.
    </p>
    <Board board={board} me={me} />
  </Card>
)

export const PausedCard = ({ onGoOn }: { onGoOn: () => void }) => (
  <Card title="Paused">
    <Button wide kind="main" onClick={onGoOn}>
      Go on
    </Button>
  </Card>
)

export const OverCard = ({ state: { board, noWallet }, result, me, onSki }: CardProps & { result: RunResult }) => (
  <Card title={`Buried at ${result.furthest === 0 ? 'Genesis' : `district ${groupDigits(result.furthest)}`}`}>
    <div role="status" className={styles.outcome}>
      <p className={styles.hint}>{runLine(result)}</p>
      {result.medal && <MedalWon medal={result.medal} />}
      {result.chain && <p className={styles.hint}>This run is on chain.</p>}
      {result.isUnheard && <p className={styles.hint}>The board did not answer: this run may be missing there.</p>}
      {noWallet && <p className={styles.hint}>Open your wallet to put your runs on the board.</p>}
    </div>
    <Button wide kind="main" onClick={onSki}>
      Ski again
    </Button>
    <Board board={board} me={me} />
  </Card>
)

/** Sums up a run: "2:14 on the slope, 3 falls, 14 gates, 1 trick. Your best: district 9." */
function runLine({ seconds, crashes, gates, tricks, best, ranked }: RunResult): string {
  const counts = [counted(crashes, 'fall'), counted(gates, 'gate'), counted(tricks, 'trick')]
  return [
    `${readingClock(seconds)} on the slope, ${counts.join(', ')}.`,
    ...(best === undefined ? [] : [`Your best: district ${groupDigits(best)}.`]),
    ...(ranked === false ? ['This run was not ranked.'] : []),
  ].join(' ')
}

const STANDINGS = { 1: 'the record', 2: 'second furthest', 3: 'third furthest' } as const

const MedalWon = ({ medal: { place, district, txid } }: { medal: Medal }) => (
  <div className={styles.medal}>
    <MedalPicture place={place} />
    <p>
      <b>
        {MEDAL_NAMES[place]} medal: {STANDINGS[place]}, district {groupDigits(district)}
      </b>
      <small>
        {txid
          ? 'It is inscribed to your wallet.'
          : 'It is yours, kept on the board, and goes to your wallet as an inscription.'}
      </small>
    </p>
  </div>
)
