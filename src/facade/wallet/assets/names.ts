// Names like example.vyk. Each export is a member of the wallet group.
import { type NamePayer, registerName as register, renewName as renew } from '#chain/names/register.ts'
import { signerOf } from '#chain/scripts/signed-record.ts'
import { hosts } from '#common/hosts.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { askedNow } from '#engine/payments/with-coins.ts'
import { readBehind } from '../../reading/auto-refresh.ts'
import { saveQuietly } from '../../saving.ts'
import { requireIdentityKey, requireWallet } from '../../session.ts'

function payerOf(engine: MasterWallet): NamePayer {
  const asked = askedNow(engine)
  return {
    receiveAddress: async () => (await engine.receiveAddress(asked.front)).address,
    async payScripts(outputs, options) {
      const paid = await engine.sendToScripts(outputs, { ...options, asked })
      await saveQuietly('name')
      return paid
    },
    refresh: () => engine.refresh(undefined, undefined, readBehind(engine)),
  }
}

/** Registers a name that nobody has. `target` is where it leads, `most` the satoshis that the user agreed to pay. */
export async function registerName(name: string, target?: string, most?: number) {
  const signer = signerOf(requireIdentityKey())
  return register(hosts.fallbackReader, signer, payerOf(requireWallet()), name, target, most)
}

export async function renewName(name: string, most?: number) {
  const signer = signerOf(requireIdentityKey())
  return renew(hosts.fallbackReader, signer, payerOf(requireWallet()), name, most)
}
