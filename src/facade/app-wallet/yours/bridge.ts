// Answers pages that were written for the Yours wallet.
import { Failure } from '#common/errors.ts'
import { cleanText } from '../clean-text.ts'
import { isYoursMethod, type YoursMethod } from '../methods.ts'
import { asRecord, type PageArgs } from '../page-args.ts'
import { whileThere } from '../permissions/while-there.ts'
import {
  getAddresses,
  getBalance,
  getBsv20s,
  getExchangeRate,
  getOrdinals,
  getPaymentUtxos,
  getPubKeys,
  getSocialProfile,
} from './holdings.ts'
import { broadcast, decrypt, encrypt, signMessage } from './messages.ts'
import { getMNEEBalance, sendMNEE } from './mnee.ts'
import { inscribe, sendBsv, transferOrdinal } from './payments.ts'
import { shown, YoursState } from './state.ts'
import { generateTaggedKeys, getTaggedKeys } from './tagged-keys.ts'

/**
 * Looks up a page's call by method name in one of two tables and runs the handler it finds. `call`
 * is the way in: it rejects unknown names, runs `OPEN` handlers at once, and runs `CONNECTED` ones
 * only if the site is connected. Every handler gets the bridge's state wrapped with the page's
 * `isThere`, the arguments as a record, the site, and the arguments as they came. Methods that
 * Quenrix turns down are table entries too, and throw when called.
 */
type Method = (yours: YoursState, args: PageArgs, site: string, given: unknown) => unknown

const refused = (message: string): Method => {
  return () => {
    throw new Failure('refused', message)
  }
}
const IN_THE_MARKET = refused("Buy it in Quenrix's Market: purchases from a page are not answered yet.")

/** Sites can call these methods before they are connected to the wallet. */
const OPEN = {
  // The key is returned only once `require` resolves; if it rejects, the page gets the rejection
  // instead.
  connect: async ({ permissions, wallet }: YoursState, _: PageArgs, site: string) => {
    await permissions.require({
      originator: site,
      action: 'identity',
      title: `Connect ${site}?`,
      reason: `${site} wants to connect to Quenrix as a Yours wallet. It will see your public key and your address, and ask before anything is sent or signed.`,
    })
    return shown(wallet.identityRootKey()).pubKey
  },
  // `onChange` comes last, so that whoever it tells finds both the permissions and the tags gone.
  disconnect: ({ permissions, tags, parts }: YoursState, _: PageArgs, site: string) => {
    permissions.revokeOriginator(site)
    tags.delete(site)
    parts.onChange()
    return true
  },
  isConnected: ({ permissions }: YoursState, _: PageArgs, site: string) => permissions.isConnected(site),
  getNetwork: () => 'mainnet',
  getSignatures: refused("Quenrix does not sign a page's own transactions input by input yet."),
  purchaseOrdinal: IN_THE_MARKET,
  purchaseBsv20: IN_THE_MARKET,
  lockBsv: refused('Quenrix does not lock coins for a page.'),
  sendBsv20: refused("Send coins from Quenrix's Sundrel or the wallet: a page cannot send BSV-20 here yet."),
} satisfies Partial<Record<YoursMethod, Method>>

/**
 * The key type is what `OPEN` leaves over, so a new `YoursMethod` does not compile until one of
 * the tables has it. This needs `satisfies` on `OPEN`: a plain type annotation would lose its
 * exact keys.
 */
const CONNECTED: Readonly<Record<Exclude<YoursMethod, keyof typeof OPEN>, Method>> = {
  getPubKeys,
  getAddresses,
  getSocialProfile,
  getBalance,
  getOrdinals,
  getBsv20s,
  getExchangeRate,
  getPaymentUtxos,
  sendBsv,
  transferOrdinal,
  inscribe,
  signMessage,
  broadcast,
  encrypt,
  decrypt,
  generateTaggedKeys,
  getTaggedKeys,
  sendMNEE,
  getMNEEBalance,
}

/**
 * `in` also finds inherited names such as `toString`, so check a name with `isYoursMethod` first.
 */
const isOpen = (method: YoursMethod): method is keyof typeof OPEN => method in OPEN

export class YoursBridge extends YoursState {
  /** Carries out a page's call; the site is the page's host. */
  async call(method: unknown, args: unknown, site: string, isThere = () => true): Promise<unknown> {
    if (!isYoursMethod(method)) throw new Failure('invalid', `Unknown Yours method "${cleanText(method, 60)}".`)
    const yours = whileThere<YoursState>(this, isThere)
    if (isOpen(method)) return OPEN[method](yours, asRecord(args), site, args)
    // Asked anew on each call, so a site that has disconnected is refused from its next call on.
    if (!this.permissions.isConnected(site))
      throw new Failure('refused', `${site} is not connected to Quenrix. Connect first.`)
    return CONNECTED[method](yours, asRecord(args), site, args)
  }
}
