// Another wallet of the same file, with money of its own, comes to the front while somebody pays with the first one.
import { hashOfAddress } from '#chain/keys/address.ts'
import { toHex } from '#common/bytes.ts'
import type { Network } from '../../../network/open.ts'
import { metAt } from '../../../test/killable-app.ts'
import type { Wish } from '../wishes/town.testing.ts'

const STAYS_MS = 1_000

export interface Another {
  comes: () => Promise<unknown>
  goes: () => Promise<unknown>
  /** Removes the other wallet again. Returns the transactions in which it paid, got something, or signed. */
  leave: () => Promise<string[]>
}

export async function addAnother({ main }: Network): Promise<Another> {
  const { wallet } = window.quenrix
  const known = await wallet.identities()
  const own = known.find(({ active }) => active)?.sourceId ?? ''
  await wallet.createNative('Another')
  const other = (await wallet.identities()).find(({ sourceId }) => !known.some((one) => one.sourceId === sourceId))
  if (!other) throw new Error('There is no other wallet.')
  const { sourceId, identityAddress } = other
  const bring = async (id: string) => (await import('#people/signer.ts')).setSignerIdentity(id)
  await bring(sourceId)
  const { pub } = await wallet.identityAddress()
  await bring(own)
  for (let coins = 0; coins < 3; coins++) main.pay(identityAddress, 100_000_000)
  main.mine()
  await wallet.refresh()
  const from = [...main.transactions()].length

  return {
    comes: () => bring(sourceId),
    goes: () => bring(own),
    leave: async () => {
      const { sources } = await wallet.state()
      const keys = sources.find(({ id }) => id === sourceId)?.keys ?? []
      const marks = [pub, ...keys.map(({ address }) => toHex(hashOfAddress(address) ?? new Uint8Array()))]
      const isOf = ({ script }: { script: Uint8Array }) => marks.some((mark) => toHex(script).includes(mark))
      await wallet.removeSource(sourceId)
      return [...main.transactions()]
        .slice(from)
        .flatMap(({ txid, spends, outputs }) => ([...spends, ...outputs].some(isOf) ? [txid] : []))
    },
  }
}

/**
 * Presses the button, and brings another wallet to the front at the given step. Then brings the first wallet back, and
 * presses again unless the payment was done. Returns what the user heard, and the transactions in which the other
 * wallet had a part.
 */
export async function pressBesideAnother(
  network: Network,
  { look, press, open, later }: Omit<Wish, 'cost'>,
  place: number | string,
): Promise<{ heard: string; parts: string[] }> {
  const another = await addAnother(network)
  const said: string[] = []
  const pressed = async () => {
    said.push(
      await press().then(
        () => 'done',
        (error: Error) => error.message,
      ),
    )
  }
  let ended = Promise.resolve()
  await look?.()
  const at = await metAt(place, another.comes, () => {
    ended = pressed()
    return Promise.race([ended, new Promise((done) => setTimeout(done, STAYS_MS))])
  })
  await another.goes()
  await ended
  if (said[0] !== 'done') await pressed()
  await open?.()
  await later?.()
  return {
    heard: `another wallet in front at ${at}; heard: ${said.join(' | ')}`,
    parts: await another.leave(),
  }
}
