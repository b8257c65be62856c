// The two interfaces through which web pages reach the wallet: BRC-100 and Yours.
import { Failure, messageOf } from '#common/errors.ts'
import { mneeClient } from '../services/mnee.ts'
import { satsPerUsd, yoursProfile } from '../services/yours-profile.ts'
import { tellCall } from './call-listeners.ts'
import { cleanText } from './clean-text.ts'
import { type AppMethod, isAppMethod, VERSION } from './methods.ts'
import { appWallet, requireAppWallet, requireDoors, saveChange, whenOpened } from './opened.ts'
import { asRecord } from './page-args.ts'
import { NAMELESS } from './permissions/originators.ts'
import { YoursBridge } from './yours/bridge.ts'

/** Returns a function that says whether the page is still waiting and the same wallet is still in use. */
const unchanged = (isThere: () => boolean): (() => boolean) => {
  const wallet = requireAppWallet()
  return () => isThere() && appWallet() === wallet
}

/**
 * What a page hears while no wallet is open, or while the open one has no identity yet. If these calls failed, a page's
 * library would conclude that the user has no wallet at all.
 */
const WITHOUT_WALLET: Partial<Record<AppMethod, () => Promise<unknown>>> = {
  getVersion: async () => ({ version: VERSION }),
  isAuthenticated: async () => ({ authenticated: false }),
  waitForAuthentication: async () => {
    await whenOpened()
    return { authenticated: true }
  },
}

/** Answers a page's call, and tells the screens about it: the page may now be allowed more than before. */
async function tellAnswer(method: string, originator: string, answer: () => Promise<unknown>): Promise<unknown> {
  try {
    const value = await answer()
    tellCall({ method, originator, ok: true })
    return value
  } catch (error) {
    tellCall({ method, originator, ok: false, error: messageOf(error) })
    throw error
  }
}

/**
 * Carries out a page's call of the BRC-100 interface. The originator is the page's host, and `isThere` says whether the
 * page is still waiting.
 */
export async function callAppWallet(
  method: unknown,
  args: unknown,
  originator = NAMELESS,
  isThere = () => true,
): Promise<unknown> {
  if (!isAppMethod(method)) throw new Failure('invalid', `Unknown wallet method "${cleanText(method, 60)}".`)
  const without = appWallet() ? undefined : WITHOUT_WALLET[method]
  if (without) return without()
  const wallet = requireAppWallet()
  return tellAnswer(method, originator, () => wallet.call(method, asRecord(args), originator, unchanged(isThere)))
}

/** Carries out a page's call of the Yours interface, with the same arguments as `callAppWallet`. */
export async function callYours(
  method: unknown,
  args: unknown,
  originator = NAMELESS,
  isThere = () => true,
): Promise<unknown> {
  // The Yours bridge acts for one identity, so a call must not go on after the user has switched to another one.
  const isSame = unchanged(isThere)
  const doors = requireDoors()
  const { wallet, permissions } = doors.appWallet
  doors.yours ??= new YoursBridge({
    wallet,
    permissions,
    satsPerUsd,
    profile: yoursProfile,
    onChange: saveChange,
    mnee: mneeClient(),
  })
  const { yours } = doors
  return tellAnswer(`yours.${cleanText(method, 60)}`, originator, () => yours.call(method, args, originator, isSame))
}
