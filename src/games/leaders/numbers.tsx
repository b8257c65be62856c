// Lists a player's numbers: from all their fights, or from one tournament.
import { Facts } from '#ui/lists/facts.tsx'
import { rankOf, rankText } from '../rooms/ranks.ts'
import type { TournamentRow, WorldStats } from './records.ts'
import { ordinalText, percentText } from './texts.ts'

/**
 * Places start at 1, so 0 means no place, just like null.
 */
const placeText = (place: number | null): string => (place ? ordinalText(place) : '–')

/**
 * A level or experience of null leaves its row out, because spreading `false` adds nothing; 0
 * still shows. Without uses there is nothing to divide by, so accuracy is a dash, not 0%.
 */
export const PlayerStats = ({ s }: { s: WorldStats }) => (
  <Facts
    rows={{
      ...(s.level !== null && { Rank: rankText(rankOf(s.level)) }),
      ...(s.xp !== null && { Experience: s.xp }),
      Knockouts: s.kills,
      'Knocked out': s.deaths,
      'K/D': s.kd,
      Hits: s.hits,
      Accuracy: s.uses > 0 ? percentText(s.accuracy) : '–',
      'Harm done': s.dealt,
      'Arena rounds': s.rounds,
      Wins: s.wins,
      'Best place': placeText(s.best),
    }}
  />
)

/**
 * Takes everything from the row that the standings already hold, so opening it needs no request.
 */
export const TournamentStats = ({ s }: { s: TournamentRow }) => (
  <Facts
    rows={{
      Points: s.points,
      Rounds: s.rounds,
      Wins: s.wins,
      Podiums: s.podiums,
      Knockouts: s.kills,
      'Best place': placeText(s.best),
    }}
  />
)
