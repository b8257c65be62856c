// What the wallet remembers of Twetch links, and Twetch's market of collectibles. Each export is a member of the wallet
// group.
import { sigilsHeldAt } from '#chain/sigils/held-at.ts'
import { twetchNftAddress, twetchProfile } from '#chain/twetch/accounts.ts'
import { twetchTokens as tokensOf, twetchToken } from '#chain/twetch/market.ts'
import { Failure } from '#common/errors.ts'
import type { WalletGroup } from '#common/types/facade.ts'
import { appWallet } from '../../app-wallet/opened.ts'
import { requireWallet } from '../../session.ts'

const TOKENS_ON_A_PAGE = 60

/** Remembers that an account was linked or unlinked, because the reader may not know it yet. */
export async function noteTwetchLink(link: Parameters<WalletGroup['noteTwetchLink']>[0]): Promise<true> {
  const wallet = appWallet()
  if (!wallet) throw new Failure('locked', 'unlock first')
  await wallet.noteTwetchLink(link)
  return true
}

type Question = (a: unknown, b: unknown) => Promise<unknown>

const QUESTIONS: Readonly<Record<string, Question>> = {
  collections: async (force) => requireWallet().twetchMarketCollections(force === true),
  tokens: (collectionId, cursor) =>
    tokensOf(String(collectionId), typeof cursor === 'string' && cursor ? cursor : null, TOKENS_ON_A_PAGE),
  token: (collectionId, number) => twetchToken(String(collectionId), Number(number)),
  nftAddress: (userId) => twetchNftAddress(Number(userId)),
  profile: (userId) => twetchProfile(Number(userId)),
  viewOnly: (address) => sigilsHeldAt(String(address)),
}

async function ask(kind: string, a?: unknown, b?: unknown): Promise<unknown> {
  const question = Object.hasOwn(QUESTIONS, kind) ? QUESTIONS[kind] : undefined
  if (!question) throw new Failure('invalid', 'Not something the Zevizo app asks.')
  return question(a, b)
}

/** Finds out what the Zevizo app asks about Twetch's market. Each kind of question has its own kind of answer. */
export const twetchMarket = ask as WalletGroup['twetchMarket']
