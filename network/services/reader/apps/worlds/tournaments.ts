// Every block is a tournament of arena rounds. Once the next block is there, its standings go on the chain, with a
// badge for everybody who played for the first time.
import { recordScript } from '#chain/scripts/records/write.ts'
import { signerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { fromHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { inscribe } from '../../../../assets.ts'
import type { Ledger } from '../../../../ledger/ledger.ts'
import { HOUSE_ADDRESS, HOUSE_KEY } from '../../house.ts'
import type { Careers } from './careers.ts'
import { type Member, tell } from './members.ts'
import type { Room } from './room.ts'

interface Row {
  addr: string
  name: string | null
  number: number | null
  points: number
  rounds: number
  wins: number
  podiums: number
  kills: number
  best: number
}

const POINTS = [10, 6, 4]
const POINTS_OF_KNOCKOUT = 2
const RECENT = 12

export class Tournaments {
  private readonly main: Ledger
  private readonly careers: Careers
  /** The standings of each block, the best first. */
  private readonly blocks = new Map<number, Row[]>()
  /** By block. */
  private readonly standingsTxids = new Map<number, string>()
  private readonly badges = new Map<string, { badge: string; live: string }>()
  private block: number

  constructor(main: Ledger, careers: Careers) {
    this.main = main
    this.careers = careers
    this.block = main.tip.height
  }

  book(member: Member, { place, kills }: { place: number; kills: number }): void {
    const career = this.careers.of(member.id)
    career.rounds++
    career.wins += place === 1 ? 1 : 0
    career.best = Math.min(place, career.best ?? place)
    const rows = this.blocks.get(this.block) ?? []
    const { id: addr, name, number } = member
    const none = { addr, name, number, points: 0, rounds: 0, wins: 0, podiums: 0, kills: 0, best: place }
    const row = rows.find((one) => one.addr === addr) ?? none
    row.points += (POINTS[place - 1] ?? 1) + POINTS_OF_KNOCKOUT * kills
    row.rounds++
    row.wins += place === 1 ? 1 : 0
    row.podiums += place <= 3 ? 1 : 0
    row.kills += kills
    row.best = Math.min(row.best, place)
    this.blocks.set(
      this.block,
      [...new Set([...rows, row])].sort((a, b) => b.points - a.points),
    )
  }

  tell(room: Room): void {
    const rows = this.blocks.get(this.block) ?? []
    for (const member of room.members.values()) {
      const at = rows.findIndex(({ addr }) => addr === member.id)
      const you = at < 0 ? null : { place: at + 1, of: rows.length, points: rows[at]?.points ?? 0 }
      tell(member, 'tournament', { block: this.block, top: rows.slice(0, 10), you })
    }
  }

  /** Ends the tournament if there is a new block; returns whether it did. */
  async turn(): Promise<boolean> {
    const over = this.block
    if (this.main.tip.height === over) return false
    this.block = this.main.tip.height
    const standings = this.blocks.get(over)
    if (standings) {
      const record = { p: 'morvik-standings', block: over, standings, t: unixNow() }
      const script = fromHex(recordScript(record.p, await signRecord(signerOf(HOUSE_KEY), record)))
      this.standingsTxids.set(over, this.main.pay([{ script, satoshis: 0 }]).txid)
      for (const { addr } of standings) if (!this.badges.has(addr)) this.badges.set(addr, this.award(addr))
    }
    return true
  }

  view(asked: number | null) {
    const block = asked ?? this.block
    const standings = (this.blocks.get(block) ?? []).map((row, at) => ({ place: at + 1, ...row }))
    const recent = [...this.blocks].reverse().slice(0, RECENT)
    return {
      showing: block,
      block: this.block,
      over: block !== this.block,
      standings,
      chain: this.standingsTxids.get(block) ?? null,
      recent: recent.map(([height, rows]) => ({
        block: height,
        players: rows.length,
        winner: rows[0] ?? null,
        chain: this.standingsTxids.get(height) ?? null,
      })),
    }
  }

  latest = () => ({ standings: { latest: [...this.standingsTxids.values()].at(-1) ?? null } })

  /** What is on chain about somebody: their badge, and the standings that they are in. */
  chainOf(addr: string) {
    const played = [...this.standingsTxids].filter(([block]) =>
      this.blocks.get(block)?.some((row) => row.addr === addr),
    )
    const tournaments = played.reverse().map(([block, txid]) => ({ block, txid }))
    const own = this.badges.get(addr)
    return {
      ...(own && { badge: own.badge, live: { outpoint: own.live } }),
      ...(tournaments[0] && { standing: { txid: tournaments[0].txid } }),
      tournaments,
    }
  }

  private award(addr: string) {
    const piece = { body: `The rank badge of ${addr}`, map: { app: 'morvik', type: 'ord', name: 'Rank badge' } }
    return { badge: inscribe(this.main, addr, piece), live: inscribe(this.main, HOUSE_ADDRESS, piece) }
  }
}
