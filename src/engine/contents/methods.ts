/*
 * Binds the functions of this folder to a class, each with the wallet as its first argument. They
 * share the wallet's `contents`: `snapshot` writes the chain state there, `rehydrate` reads it
 * back when a wallet opens, and the settings and small lists are kept beside it.
 */
import { method } from '../methods.ts'
import { changed } from './changed.ts'
import { close, end } from './close.ts'
import {
  handcashMe,
  mailboxAd,
  ombrickList,
  saveHandCashMe,
  saveMailboxAd,
  saveOmbricks,
  saveSites,
  sitesList,
} from './kept-lists.ts'
import { rehydrate } from './rehydrate.ts'
import { updateSettings } from './settings.ts'
import { snapshot } from './snapshot.ts'

/** The wallet file: loading and saving it, its settings, and the news that something changed. */
export class ContentsMethods {
  changed = method(changed)
  close = method(close)
  end = method(end)
  handcashMe = method(handcashMe)
  mailboxAd = method(mailboxAd)
  ombrickList = method(ombrickList)
  rehydrate = method(rehydrate)
  saveHandCashMe = method(saveHandCashMe)
  saveMailboxAd = method(saveMailboxAd)
  saveOmbricks = method(saveOmbricks)
  saveSites = method(saveSites)
  sitesList = method(sitesList)
  snapshot = method(snapshot)
  updateSettings = method(updateSettings)
}
