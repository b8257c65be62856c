// The hunt: prizes that lie hidden in the rooms until somebody walks into them.
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { randomBytes } from '#common/random.ts'
import { number, readAs, record, text } from '#common/shape.ts'
import { placeProof } from '#games/hunt/place-proof.ts'
import { inscribe } from '../../../../assets.ts'
import { Refused, type Routes, recordIn } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import { callerOf } from '../../sessions.ts'
import { isFounder, knownSigner } from '../../signed.ts'
import { distance, type Member, tell } from './members.ts'
import type { Room } from './room.ts'

const SIGHT = 25
const REACH = 2.5

interface Prize {
  id: string
  /** The room's name. */
  place: string
  x: number
  y: number
  z: number
  clue: string
  picture?: string
  /** Who hid it: they neither see it nor find it. */
  hider?: string
  found: { by: Member; at: number } | null
}

export class Hunt {
  readonly prizes: Prize[] = []
  /** Who may hide prizes, besides the founders. */
  readonly hiders = new Set<string>()

  hide(prize: Omit<Prize, 'id' | 'found'> & { id?: string }): Prize {
    const hidden = { id: toHex(randomBytes(8)), ...prize, found: null }
    this.prizes.push(hidden)
    return hidden
  }

  /** Shows everybody the prizes that have come into their sight. */
  look({ name, members }: Room): void {
    for (const prize of this.prizes) {
      if (prize.place !== name || prize.found) continue
      for (const member of members.values()) {
        if (member.sees.has(prize.id) || member.id === prize.hider || distance(member.pose, prize) > SIGHT) continue
        member.sees.add(prize.id)
        const { id, x, y, z, clue, picture } = prize
        tell(member, 'prize', { id, x, y, z, clue, ...(picture && { picture }) })
      }
    }
  }

  claim(world: World, rooms: Iterable<Room>, member: Member, id: unknown): void {
    const prize = this.prizes.find((one) => one.id === id)
    if (!prize) throw new Refused(404, { error: 'There is no such prize.' })
    if (!member.signed) throw new Refused(403, { error: 'Sign in to claim a prize.' })
    if (member.id === prize.hider) throw new Refused(403, { error: 'You hid that one yourself.' })
    if (prize.found) throw new Refused(409, { error: 'Somebody else was there first.' })
    if (distance(member.pose, prize) > REACH) throw new Refused(400, { error: 'You are not close enough.' })
    prize.found = { by: member, at: unixNow() }
    const { name, number: its } = member
    const found = { prize: prize.id, by: member.id, name, number: its, clue: prize.clue }
    for (const room of rooms) room.tellAll('found', found)
    inscribe(world.main, member.id, { body: prize.clue, map: { app: 'morvik', type: 'ord', name: 'A found prize' } })
    tell(member, 'prized', { prize: prize.id })
  }

  routes(world: World): Routes {
    const mayHide = (address: string | null) =>
      address !== null && (this.hiders.has(address) || isFounder(world, address))
    return {
      'GET /api/hunt': () => ({
        open: this.prizes
          .filter(({ found }) => !found)
          .map(({ id, clue, place }) => ({
            id,
            clue,
            where: place === 'oasis' ? 'somewhere in the Ravid' : 'inside a building',
          })),
        found: this.prizes.flatMap(({ id, clue, found }) => {
          if (!found) return []
          const { name, number: its } = found.by
          return [{ id, clue, finder: { name, number: its }, foundAt: found.at }]
        }),
      }),
      'GET /api/hunt/can-hide': (call) => ({ can: mayHide(callerOf(world, call)) }),
      'POST /api/hunt/hide': async (call) => {
        const given = readAs(Hidden, await recordIn(call))
        if (!given) throw new Refused(400, { error: 'That hides nothing.' })
        const { address, record: signed } = knownSigner(world, given.record)
        if (!mayHide(address)) throw new Refused(403, { error: 'You may not hide prizes yet.' })
        const { id, place, clue, picture, commit } = signed
        const prize = { ...given.secret, id: String(id), place: String(place), clue: String(clue) }
        if (signed.p !== 'morvik-hunt-prize' || commit !== placeProof(prize))
          throw new Refused(400, { error: 'That record does not match the place.' })
        const { salt: _, ...hidden } = prize
        this.hide({ ...hidden, hider: address, ...(typeof picture === 'string' && { picture }) })
        world.main.pay([{ script: fromHex(recordScript(signed.p, signed)), satoshis: 0 }])
        return { record: signed }
      },
    }
  }
}

const Hidden = record({
  record: (value: unknown) => Object(value) as object,
  secret: record({ x: number, y: number, z: number, salt: text }),
})
