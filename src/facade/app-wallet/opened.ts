// The "doors" of an open wallet: through them, web pages and payment clients use it. They are made at the first call,
// and dropped when the wallet is locked.
import { sameBytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { announce, listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { record, text } from '#common/shape.ts'
import { fitting } from '#engine/contents/saved-rows.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { saveNow, saveQuietly } from '../saving.ts'
import { type Doors, requireWallet, session } from '../session.ts'
import { QuenrixBRC100Wallet } from './app-wallet.ts'
import { emptyBaskets } from './outputs/kept.ts'
import { askUser } from './permissions/asker.ts'
import { PermissionManager } from './permissions/manager.ts'

/** How many satoshis each of the maker's own sites may spend without asking, from one unlock to the next. */
const OWN_HOST_ALLOWANCE = 100_000_000

const Grant = record({ id: text, originator: text, key: text })

/**
 * Opens the wallet to pages, with the permissions that the wallet file has. Returns a function that shuts pages out
 * again.
 */
export function openToPages(engine: MasterWallet): () => void {
  const contents = engine.export()
  // The permission manager changes this list in place, so every save includes its changes.
  contents.permissions = fitting(contents.permissions, Grant)
  const permissions = new PermissionManager(contents.permissions, askUser, () => engine.identitySource()?.id)
  for (const host of hosts.own) permissions.trustApp(host, OWN_HOST_ALLOWANCE)
  session.permissions = permissions
  tellWaiting()
  const stop = listen('quenrix:wallet-changed', () => contents.brc100 && emptyBaskets(contents.brc100, engine))
  return () => {
    stop()
    permissions.close()
    if (session.doors.some(({ yours }) => yours)) announce('quenrix:yours-event', 'signedOut')
    session.permissions = null
    session.doors = []
  }
}

export const saveChange = () => void saveQuietly('a change by a web page')

/**
 * Returns the doors of the identity in use, or null while there is none. Those of other identities are kept: a site may
 * still send a payment that it held back there, or free its coins.
 */
function doorsInFront(): Doors | null {
  const { engine: wallet, permissions, doors } = session
  if (!wallet?.identitySource() || !permissions) return null
  const rootKey = wallet.identityRootKey()
  const before = doors.find((one) => sameBytes(one.rootKey, rootKey))
  if (before) return before
  const contents = wallet.export()
  contents.brc100 ??= { actions: [], certificates: [], baskets: {} }
  const parts = { rootKey, wallet, permissions, storage: contents.brc100, onChange: saveChange, save: saveNow }
  const made: Doors = { rootKey, appWallet: new QuenrixBRC100Wallet(parts), yours: null }
  doors.push(made)
  return made
}

export const appWallet = (): QuenrixBRC100Wallet | null => doorsInFront()?.appWallet ?? null

let waiting: { opened: Promise<void>; tell: () => void } | null = null

/** Resolves when there is a wallet for pages: after the next unlock, or when the first one is made. */
export function whenOpened(): Promise<void> {
  if (appWallet()) return Promise.resolve()
  if (waiting) return waiting.opened
  let tell = () => {}
  const opened = new Promise<void>((resolve) => {
    tell = resolve
  })
  waiting = { opened, tell }
  // A user's first wallet only gets its identity a little after it is opened.
  const stop = listen('quenrix:wallet-changed', tellWaiting)
  void opened.then(stop)
  return opened
}

function tellWaiting(): void {
  if (!waiting || !appWallet()) return
  waiting.tell()
  waiting = null
}

export function requireDoors(): Doors {
  requireWallet()
  const doors = doorsInFront()
  if (!doors) throw new Failure('locked', 'No Quenrix identity yet. Create one in Settings.')
  return doors
}

export const requireAppWallet = (): QuenrixBRC100Wallet => requireDoors().appWallet
