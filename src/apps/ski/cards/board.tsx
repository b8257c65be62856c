// The leaderboard: a map of the mountain with the best runs, and a list of the ten skiers who came furthest.
import { useMemo } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { Ranking } from '#games/leaders/ranking.tsx'
import { mountainSkiers, type SkiBoard } from '#games/trail/ski-board.ts'
import { SkiMountain } from '#games/trail/ski-mountain.tsx'
import { whoLabel } from '#games/trail/who.ts'

const SHOWN = 10

export function Board({ board, me }: { board: SkiBoard | null; me: string | null }) {
  const skiers = useMemo(() => (board ? mountainSkiers(board) : []), [board])
  if (!board || board.best.length === 0) return null
  const players = board.best.slice(0, SHOWN).map((skier) => ({
    addr: skier.addr,
    name: whoLabel(skier),
    score: `district ${groupDigits(skier.best)}`,
    extra: skier.online ? 'on the slope' : undefined,
    medals: skier.medals,
  }))
  return (
    <div>
      <SkiMountain skiers={skiers} me={me ?? undefined} />
      <Ranking label="The furthest" players={players} me={me} times="×" />
    </div>
  )
}
