// What people can get for themselves: a number, and collectibles to wear as their picture.
import { inscribe } from '../../../assets.ts'
import { Refused, type Routes, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { knownSigner } from '../signed.ts'
import { people } from './directory.ts'

export function ownFaceRoutes(world: World): Routes {
  const { numbers, reader } = world
  // Mints by address, so that asking again gives the same number and no second piece.
  const minted = new Map<string, { txid: string; number: number }>()
  const checked = new Set<string>()
  const nftOf = (address: string) => people(world).get(address)?.profile?.nft

  return {
    'POST /api/sponsor/mint': async (call) => {
      const { a, pub, sig, t } = await recordIn(call)
      const { address } = knownSigner(world, { p: 'morvik-mint', a, t, pub, sig })
      if (address !== a) throw new Refused(400, { error: 'A number is minted for oneself.' })
      // Must come before the next check: an address that minted here also holds a number, and
      // would get a 409 in place of its mint.
      const before = minted.get(address)
      if (before) return before
      if (numbers.get(address)?.length) throw new Refused(409, { error: 'This identity holds a number already.' })
      // One above the highest number held by anybody, and at least 100. With none held it is 100;
      // after 105 it is 106.
      const number = Math.max(99, ...[...numbers.values()].flat()) + 1
      const piece = inscribe(world.main, address, {
        map: { app: 'morvik', type: 'ord', name: `User Number ${number}` },
      })
      const mint = { txid: piece.split('_')[0] ?? '', number }
      minted.set(address, mint)
      // Makes the number count at once, for the directory and for the next mint.
      numbers.set(address, [number])
      return mint
    },
    'GET /api/nft-face/:address': ({ part }) => {
      const nft = nftOf(part('address'))
      if (!nft) return {}
      // `ok` stays null until a check was asked for.
      return checked.has(String(nft)) ? { nft, ...reader.nftFace } : { nft, ok: null }
    },
    'POST /api/nft-face/:address/check': ({ part }) => {
      const nft = nftOf(part('address'))
      if (!nft) return {}
      // The first request only starts the check.
      const known = checked.has(String(nft))
      checked.add(String(nft))
      return known ? { nft, ...reader.nftFace } : { nft, ok: null }
    },
    'GET /api/featured/mine/:address': () => ({ pieces: reader.featured }),
  }
}
