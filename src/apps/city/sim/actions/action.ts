// What a player can do to a city, and what comes of it.
import type { Department } from '../rules/money.ts'
import type { TroopKind } from '../rules/troops.ts'

/** Two opposite corners, in any order. */
interface Corners {
  x0: number
  y0: number
  x1: number
  y1: number
}

interface RaidOutcome {
  /** The raid's id: 32 hex digits. */
  raid: string
  amount: number
  lost: Record<TroopKind, number>
}

export type CityAction =
  | ({ k: 'zone'; z: number } & Corners)
  | ({ k: 'road' } & Corners)
  | ({ k: 'wire' } & Corners)
  | ({ k: 'doze' } & Corners)
  | { k: 'build'; kind: string; x: number; y: number }
  | { k: 'tax'; r: number; c: number; i: number }
  | { k: 'fund'; dept: Department; pct: number }
  | { k: 'ord'; id: string; on: boolean }
  | { k: 'loan'; amount: number }
  | { k: 'buy'; amount: number; txid: string }
  | { k: 'train'; unit: TroopKind; n: number }
  | { k: 'disband'; unit: TroopKind; n: number }
  | ({ k: 'loot' } & RaidOutcome)
  | ({ k: 'raided' } & RaidOutcome)
  | { k: 'charter' }
  | { k: 'name'; name: string }

export type ActionOf<Kind extends CityAction['k']> = Extract<CityAction, { k: Kind }>

/** An accepted action, with the tick it was applied at. */
export type LoggedAction = CityAction & { t: number }

/** `why` is for the player to read. If an action is refused for another reason than its cost, `cost` is 0. */
export type CityRefusal = { ok: true; cost: number } | { ok: false; why: string; cost: number }
