// What the wallet knows of Twetch's collectibles ("Zevizo") without asking Twetch.
import { fromHex, joinBytes, toHex } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'

/** The market's collections whose pieces carry no number, by series name. */
export const NUMBERLESS_ZEVIZO = {
  Egg: '101a6ea2c69e51dfbe096a8ecdde220b88b52034f623d5345de3378c1ded877f',
  Taco: 'fece2da0f0370856082d7e038338db8f2ead8c0b25f7742b6c90af0ee4e773bf',
  Lock: 'e5401d71cc2fed827adb8b7d1f5944f06b662c1c2e5216238fce608db6e562a0',
  Tendie: 'fcf5dee9482daa3f97c13daea78d3c800805a288c5ce56eac4244d7f14d2f9ee',
} as const

/** The public key that issued the Eggs. */
export const EGG_ISSUER = '022a68d38ca41dbcfedadf74012a3a71132313e96f4d1064aad57d4958e5b82881'

const PINK_BELOW = '1791fed34958ca273192ef4d9d390f546052520d78538918902f4d8953203b06'
const BLUE_BELOW = '4db3b4ad5e2ac81c59cff6e6ab05fc40f07c6d21027f484bf9a070743aba5ff8'

/** The colour of an Egg, decided by the output that first held it. */
export function eggColorAt(txid: string, vout: number): 'Pink' | 'Blue' | 'Green' {
  const index = new Uint8Array(4)
  new DataView(index.buffer).setUint32(0, vout, true)
  const hash = toHex(sha256(joinBytes(fromHex(txid).reverse(), index)))
  if (hash < PINK_BELOW) return 'Pink'
  return hash < BLUE_BELOW ? 'Blue' : 'Green'
}
