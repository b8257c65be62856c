import { parseSigilScript } from '#chain/sigils/script.ts'
import { readTxHex } from '#chain/tx/read.ts'
import type { MasterWallet } from '../master-wallet.ts'

interface Place {
  txid: string
  vout: number
}

/** The output that first held a Sigil, found by following its issuer's Sigils back; null when that leads nowhere. */
export async function sigilOrigin(
  { woc }: MasterWallet,
  txid: string,
  vout: number,
  issuer: string,
  maxSteps = 80,
): Promise<Place | null> {
  const read = async (id: string) => readTxHex(await woc.rawTx(id, 'later'))
  const isOfIssuer = (output?: { script: string }) =>
    output !== undefined && parseSigilScript(output.script)?.issuer === issuer.toLowerCase()

  let place: Place = { txid, vout }
  for (let step = 0; step < maxSteps; step++) {
    const { inputs, outputs } = await read(place.txid)
    if (!isOfIssuer(outputs[place.vout])) return null
    // Sigils keep their order: the third one that comes out is the third one that went in.
    let before = outputs.slice(0, place.vout).filter(isOfIssuer).length
    let previous: Place | null = null
    for (const input of inputs) {
      if (!isOfIssuer((await read(input.txid)).outputs[input.vout])) continue
      if (before-- > 0) continue
      previous = input
      break
    }
    if (!previous) return place
    place = previous
  }
  return null
}
