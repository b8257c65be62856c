// What fighting earns: experience, ranks with their weapons, and the numbers on the boards.
import { WEAPONS } from '#games/arms/weapons.ts'
import type { WorldRank } from '#games/rooms/events.ts'
import { rankOf } from '#games/rooms/ranks.ts'

interface Career {
  xp: number
  kills: number
  deaths: number
  hits: number
  /** Shots and swings. */
  uses: number
  /** Harm done. */
  dealt: number
  rounds: number
  wins: number
  /** Best place in a round. */
  best: number | null
}

const newCareer = (): Career => ({
  xp: 0,
  kills: 0,
  deaths: 0,
  hits: 0,
  uses: 0,
  dealt: 0,
  rounds: 0,
  wins: 0,
  best: null,
})

const XP_OF_KNOCKOUT = 25
const TOP_LEVEL = 59
const OPEN_AT_FIRST = 4
const LEVELS_A_WEAPON = 2

/**
 * The weapons in the order in which they open: first those that the land's blocks hand out, last those in chests of
 * their own.
 */
const OPENING = ['fists', ...WEAPONS.filter(({ from }) => from >= 0), ...WEAPONS.filter(({ from }) => from < 0)]
  .map((weapon) => (typeof weapon === 'string' ? weapon : weapon.id))
  .filter((id, at, all) => all.indexOf(id) === at)

const xpOf = (level: number): number => 25 * level * (level + 1)

export const levelOf = ({ xp }: Career): number => {
  let level = 0
  while (level < TOP_LEVEL && xp >= xpOf(level + 1)) level++
  return level
}

export function worldRank(career: Career, up = false): WorldRank {
  const level = levelOf(career)
  const { i, name, pips, badge } = rankOf(level)
  const opened = OPEN_AT_FIRST + Math.floor(level / LEVELS_A_WEAPON)
  const weapon = OPENING[opened]
  const opensAt = rankOf((opened - OPEN_AT_FIRST + 1) * LEVELS_A_WEAPON)
  return {
    i,
    name,
    pips,
    badge,
    up,
    xp: career.xp,
    from: xpOf(level),
    next: level < TOP_LEVEL ? xpOf(level + 1) : null,
    open: OPENING.slice(0, opened),
    ...(weapon && { nextOpen: { weapon, rank: { name: opensAt.name, pips: opensAt.pips } } }),
  }
}

/** Everybody's career by address. */
export class Careers extends Map<string, Career> {
  of(address: string): Career {
    const career = this.get(address) ?? newCareer()
    this.set(address, career)
    return career
  }

  /** Counts a hit; returns the new rank. */
  hit(by: string, to: string, harm: number, down: boolean): WorldRank {
    const career = this.of(by)
    const before = levelOf(career)
    career.hits++
    career.dealt += harm
    career.xp += Math.ceil(harm / 5) + (down ? XP_OF_KNOCKOUT : 0)
    if (down) {
      career.kills++
      this.of(to).deaths++
    }
    return worldRank(career, levelOf(career) > before)
  }
}

const ratio = (one: number, other: number): number => Math.round((one / Math.max(1, other)) * 100) / 100

export const shownCareer = (career: Career) => ({
  ...career,
  level: levelOf(career),
  kd: ratio(career.kills, career.deaths),
  accuracy: career.uses > 0 ? Math.min(1, career.hits / career.uses) : 0,
})
