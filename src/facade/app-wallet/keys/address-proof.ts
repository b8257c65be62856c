// Proves to a site that the user's addresses on other chains are theirs, so that it can pay there.
import { PROOF_CHALLENGE, PROOF_SITE } from '#chains/keys/address-proof.ts'
import { Failure } from '#common/errors.ts'
import { type PageArgs, textIn } from '../page-args.ts'
import type { AppWalletState } from '../state.ts'

const addressProof = (chain: 'evm' | 'sol') => async (app: AppWalletState, args: PageArgs, originator: string) => {
  const { wallet, permissions } = app
  const challenge = textIn(args, 'challenge') ?? ''
  if (!PROOF_CHALLENGE.test(challenge))
    throw new Failure(
      'invalid',
      'Give a challenge: 16 to 128 of A-Z, a-z, 0-9, _ and -, made by your site for this one ask.',
    )
  if (!PROOF_SITE.test(originator))
    throw new Failure(
      'refused',
      "Quenrix proves an address only to a site it can name, and this caller's address could not be read.",
    )
  const isKnown = () => permissions.forOriginator(originator).some(({ key }) => key === 'addresses')
  const wasKnown = isKnown()
  await permissions.require({
    originator,
    action: 'addresses',
    title: `Show ${originator} your Solana and Ethereum addresses?`,
    reason: `${originator} wants your Solana address and your 0x address (the one you have on Ethereum, HyperEVM and Hyperliquid), each signed to prove it is yours, so it can pay you there.`,
    detail: `It cannot spend anything or see your balances through Quenrix, though anyone who knows an address can look up its history on that chain. Quenrix keeps your yes for ${originator}; take it back in Settings, Connected applications.`,
  })
  if (!wasKnown && isKnown()) app.onChange()
  // Look only after the yes. Otherwise, a page could find out what kind of wallet somebody has without asking them.
  const { evm, sol, why } = wallet.chainAccounts()
  if (!evm || !sol) throw new Failure('refused', why ?? 'The wallet you are on has no Solana or Ethereum address.')
  return wallet.chainAddressProof(chain, { site: originator, challenge })
}

export const evmAddress = addressProof('evm')
export const solanaAddress = addressProof('sol')
