// Runs in every web page that the app shows: before the page's own scripts, if the view can do that. Running it again
// changes nothing.
import { openChannel } from './channel.ts'
import { define } from './define.ts'
import { addLayerButton } from './layer-button.ts'
import { closeRecording } from './no-recording.ts'
import { openInPlace } from './one-window.ts'
import { HANDLE } from './page-handle.ts'
import { replacePhotoPicker } from './photo-picker.ts'
import { offerBrc100, offerVoice, offerYours } from './wallets.ts'

const isInstalled = (): boolean => (window as { CWI?: { __quenrix?: unknown } }).CWI?.__quenrix === true

function install(): void {
  const { channel, handle } = openChannel(({ twetch }) => {
    if (twetch) addLayerButton(channel)
  })
  offerBrc100(channel, handle !== undefined)
  offerYours(channel)
  offerVoice(channel)
  // Define this name even in a page that the app does not answer. Otherwise, the page could define it itself, and hear
  // what the app tells its pages.
  define(HANDLE, handle ? Object.freeze(handle) : null, false)
  // Pages that get no answers from the app keep the view's own picker.
  if (handle) replacePhotoPicker(channel)
  if (window.top === window) openInPlace()
  closeRecording()
  define('quenrixWallet', Object.freeze({ present: true, version: 1, mobile: true }))
  dispatchEvent(new Event('quenrix:ready'))
}

if (!isInstalled()) install()
