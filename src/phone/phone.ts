// What the device offers the app, in a version for phones and one for browsers. The phone's plugins load when they are
// first used.
import { browserFiles } from './browser-files.ts'
import type { Files } from './files.ts'
import { nativeFiles } from './native-files.ts'
import { onPhone } from './platform.ts'
import { type AppLife, browserLife, nativeLife } from './plugins/app-life.ts'
import { browserDialogs, type Dialogs, nativeDialogs } from './plugins/dialogs.ts'
import { browserNotifications, type Notifications, nativeNotifications } from './plugins/notifications.ts'
import { type ExitRecord, lastExit, nativeTor, nativeUpdater, type Tor, type Updater } from './plugins/own.ts'
import { browserPhotos, nativePhotos, type Photos } from './plugins/photos.ts'
import { browserSharing, nativeSharing, type Sharing } from './plugins/sharing.ts'
import { browserSpeech, nativeSpeech, type Speech } from './plugins/speech.ts'
import { type NativeRequests, nativeRequests } from './plugins/web-requests.ts'
import { nativeWebView, type WebView } from './plugins/web-view.ts'

/** The files that the app keeps. */
export const dataFiles: Files = onPhone ? nativeFiles() : browserFiles()

export interface Phone {
  sharing: Sharing
  dialogs: Dialogs
  notifications: Notifications
  photos: Photos
  speech: Speech
  life: AppLife
  /** Android's record of how the app last ended; null on other devices. */
  lastExit(): Promise<ExitRecord | null>
  // These are null in a browser. `webRequests` is also null on iPhones.
  webView: WebView | null
  updater: Updater | null
  tor: Tor | null
  webRequests: NativeRequests | null
}

const native: Phone = {
  sharing: nativeSharing,
  dialogs: nativeDialogs,
  notifications: nativeNotifications,
  photos: nativePhotos,
  speech: nativeSpeech,
  life: nativeLife,
  lastExit,
  webView: nativeWebView,
  updater: nativeUpdater,
  tor: nativeTor,
  webRequests: nativeRequests(),
}

const browser: Phone = {
  sharing: browserSharing,
  dialogs: browserDialogs,
  notifications: browserNotifications,
  photos: browserPhotos,
  speech: browserSpeech,
  life: browserLife,
  lastExit: async () => null,
  webView: null,
  updater: null,
  tor: null,
  webRequests: null,
}

/** Go through `phone` each time (`phone.dialogs.confirm(…)`), and never keep a part of it: tests replace the parts. */
export const phone: Phone = { ...(onPhone ? native : browser) }

/** Lets a test replace parts of the phone; the returned function puts the old ones back. */
export function usePhone(other: Partial<Phone>): () => void {
  const before = { ...phone }
  Object.assign(phone, other)
  return () => {
    Object.assign(phone, before)
  }
}
