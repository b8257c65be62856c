// The three kinds of troops: what they cost, what they are called, how many a city may keep.
import { type ByEra, clampEra } from './calendar.ts'

export const TROOP_KINDS = ['militia', 'archer', 'brute'] as const
export type TroopKind = (typeof TROOP_KINDS)[number]

/** Dollars each in the first era. */
const TROOP_TRAIN_COST: Readonly<Record<TroopKind, number>> = { militia: 150, archer: 200, brute: 450 }
/** Dollars a month each in the first era. */
const TROOP_UPKEEP: Readonly<Record<TroopKind, number>> = { militia: 3, archer: 4, brute: 9 }
/** Percent of the first era's prices. */
const TROOP_ERA_FACTOR: ByEra = [100, 150, 200, 300]

const TROOP_NAMES_ONE: Readonly<Record<TroopKind, ByEra<string>>> = {
  militia: ['Infantryman', 'Infantryman', 'Infantryman', 'Soldier'],
  archer: ['Rifleman', 'Machine gunner', 'Bazooka', 'Sniper'],
  brute: ['Sapper', 'Armored car', 'Tank', 'Tank'],
}
const TROOP_NAMES: Readonly<Record<TroopKind, ByEra<string>>> = {
  militia: ['Infantry', 'Infantry', 'Infantry', 'Soldiers'],
  archer: ['Riflemen', 'Machine gunners', 'Bazookas', 'Snipers'],
  brute: ['Sappers', 'Armored cars', 'Tanks', 'Tanks'],
}

/** Room in one finished army base. */
export const TROOPS_PER_BASE = 30
export const MAX_BASES = 4
export const TRAIN_TICKS = 4
export const MAX_TRAIN_BATCH = 30
/** The most dollars one raid can carry home. */
export const MAX_RAID_AMOUNT = 100_000_000

const inEra = (dollars: number, era: unknown) => Math.floor((dollars * TROOP_ERA_FACTOR[clampEra(era)]) / 100)

export const troopTrainCost = (kind: TroopKind, era: unknown): number => inEra(TROOP_TRAIN_COST[kind], era)
export const troopUpkeep = (kind: TroopKind, era: unknown): number => inEra(TROOP_UPKEEP[kind], era)

/** "Riflemen", and for one of them "Rifleman". */
export const troopName = (kind: TroopKind, era: unknown, n = 2): string =>
  (n === 1 ? TROOP_NAMES_ONE : TROOP_NAMES)[kind][clampEra(era)]

/** "3 riflemen begin", "1 tank joins". */
export const troopPhrase = (kind: TroopKind, era: unknown, n: number, plural: string, singular: string): string =>
  `${n} ${troopName(kind, era, n).toLowerCase()} ${n === 1 ? singular : plural}`
