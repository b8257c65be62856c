// Payments to people: by address, by number and by paymail, tips, and what founders get.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { PeerPay } from '#chains/mail/peer-pay.ts'
import { utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { hosts } from '#common/hosts.ts'
import { friendKey } from '../../../network/services/friends.ts'
import { genuineRecords } from '../../../network/services/reader/records/index.ts'
import { testWallet } from '../../../network/services/test-wallet.ts'
import { person } from '../../../test/person.ts'
import { type Kind, keyOf, lockOf, paidTo, type Town, typedInDollars } from './town.testing.ts'

/** Adds a user whom nobody has paid before. `who` is their user number, like "#1001". */
function newcomer({ network }: Town, id: number) {
  const name = `newcomer ${id}`
  const { address, pub } = person(name)
  // The key and the number are both filed under the same address. With id 7, the newcomer gets
  // number 1007 and `who` is "#1007".
  network.reader.keys.set(address, pub)
  network.numbers.set(address, [1_000 + id])
  return { who: `#${1_000 + id}`, address, key: keyOf(name) }
}

/**
 * Asks for the wallet only when it is called, so a wish that outlives a restart works with the
 * wallet that is open then.
 */
async function tellPayees(): Promise<void> {
  const [{ tellPayees: tell }, { requireWallet }] = await Promise.all([
    import('../services/tell-payees.ts'),
    import('../session.ts'),
  ])
  await tell(requireWallet())
}

export const PEOPLE = {
  'pays an address': ({ network }, id) => {
    // The key is the hash of a text with the id in it, so each id has its own payee and `came`
    // doesn't count the payments of another wish.
    const to = addressOf(publicKeyOf(sha256(utf8(`somebody ${id}`))))
    let satoshis = 0
    // Keeps the sum of every press, because a second press may come to another sum than the first,
    // while `cost` only knows the latest.
    const sums = new Set<number>()
    return {
      press: async () => {
        const [{ asBefore }, { unsure }] = await Promise.all([
          import('#wallet-screens/send/amount.ts'),
          window.quenrix.wallet.state(),
        ])
        // What is sent need not be the typed sum: asBefore also weighs the payee and what the
        // wallet is unsure of. Its result is therefore what gets noted as the cost.
        satoshis = asBefore(typedInDollars(network, 40_000), 'usd', to, unsure)
        sums.add(satoshis)
        return window.quenrix.wallet.send({ to, satoshis })
      },
      cost: () => satoshis,
      costs: sums,
      came: () => paidTo(network, lockOf(network, to)).length,
    }
  },

  'pays a person': (town, id) => {
    const { network } = town
    const { who, key } = newcomer(town, id)
    // Reads the mail with the newcomer's key, so `came` counts what waits for the payee, whatever
    // the payer's wallet says.
    const letters = new PeerPay(testWallet(network, key).wallet, hosts.reader)
    let amount = 0
    return {
      press: () => {
        amount = typedInDollars(network, 40_000)
        return window.quenrix.pay.send(undefined, who, amount)
      },
      cost: () => amount,
      came: async () => (await letters.waiting()).length,
      later: tellPayees,
    }
  },

  'pays a paymail': ({ network }, id) => {
    const name = `friend${id}`
    const lock = lockOf(network, addressOf(publicKeyOf(friendKey(name))))
    let amount = 0
    return {
      press: () => {
        amount = typedInDollars(network, 40_000)
        return window.quenrix.paymail.send(undefined, `${name}@friends.example`, amount)
      },
      cost: () => amount,
      // Two entries under this lock make one payment. If only one of them arrived, the result is
      // 0.5, which can't pass for a whole payment.
      came: () => paidTo(network, lock).length / 2,
      later: tellPayees,
    }
  },

  'tips a person': (town, id) => {
    const { who } = newcomer(town, id)
    // The sum also marks the tip: with id 7 it is 1007, and `came` finds the record by that amount
    // alone.
    const sats = 1_000 + id
    return {
      press: async () => (await import('#people/paying/tips.ts')).tipPerson(who, sats),
      cost: () => sats,
      came: () => genuineRecords(town.network.main, 'morvik-tip').filter(({ record }) => record.amount === sats).length,
    }
  },

  'pays a founder': ({ network }, id) => {
    // The word before the id differs from the one in 'pays an address', so the same id leads to
    // another address there.
    const to = addressOf(publicKeyOf(sha256(utf8(`founder ${id}`))))
    const founders = () => import('#apps/founders/split/payments.ts')
    return {
      press: async () => {
        const { payFounder, sentToTwo } = await founders()
        await payFounder(sentToTwo, { to, sats: 7_000, body: {} })
      },
      cost: () => 7_000,
      came: () => paidTo(network, lockOf(network, to)).length,
      // The founders' page loads this when it opens, to show what was sent.
      open: founders,
    }
  },
} satisfies Record<string, Kind>
