// The end of party mode: every deed goes back to its holder. Its lock opens with the signature that the holder left and
// one by the house.
import { P2PKH, PrivateKey, Script, Transaction } from '@bsv/sdk'
import { addressOf } from '#chain/keys/address.ts'
import { OP } from '#chain/scripts/opcodes.ts'
import { inputPreimage, SCOPE, signPreimage, unlockingScript } from '#chain/scripts/sign-input.ts'
import { splitOutpoint } from '#chain/tx/outpoint.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import type { World } from '../../../../world.ts'
import { HOUSE_ADDRESS, HOUSE_KEY } from '../../house.ts'
import { isPartyOpen, type PartyDesk } from './party.ts'

const FEE = 10_000
/** Where the holder's key is in the lock: after the number of signatures and the key's own length. */
const HOLDER = [2, 35] as const

async function giveBack({ main }: World, outpoint: string, presig: string): Promise<void> {
  const { txid, vout } = splitOutpoint(outpoint)
  const from = main.tx(txid)
  const fee = main.pay(HOUSE_ADDRESS, FEE)
  const lock = from?.outputs[vout]
  if (!from || !lock || lock.spentBy) return
  const back = new Transaction()
  back.addInput({
    sourceTransaction: Transaction.fromBinary([...from.raw]),
    sourceOutputIndex: vout,
    unlockingScriptTemplate: {
      sign: async (transaction, index) => {
        const preimage = inputPreimage(transaction, index, { satoshis: 1, subscript: lock.script }, SCOPE.ALL)
        return unlockingScript(OP.FALSE, fromHex(presig), signPreimage(HOUSE_KEY, preimage, SCOPE.ALL))
      },
      estimateLength: async () => 150,
    },
  })
  back.addInput({
    sourceTransaction: Transaction.fromBinary([...fee.raw]),
    sourceOutputIndex: 0,
    unlockingScriptTemplate: new P2PKH().unlock(new PrivateKey([...HOUSE_KEY])),
  })
  const holder = addressOf(lock.script.slice(...HOLDER))
  back.addOutput({ satoshis: 1, lockingScript: Script.fromHex(toHex(main.lockOf(holder))) })
  await back.sign()
  main.accept(back.toUint8Array())
}

/** Does nothing while party mode is open. */
export async function giveDeedsBack(world: World, { locks }: PartyDesk): Promise<void> {
  if (isPartyOpen(world)) return
  for (const [parcel, { outpoint, presig }] of [...locks]) {
    locks.delete(parcel)
    await giveBack(world, outpoint, presig)
  }
}
