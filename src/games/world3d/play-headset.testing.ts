// A headset that a script can control, for stages. `window.headset` is the device, with its controllers and their
// sticks.
import { metaQuest3, XRDevice } from 'iwer'

/** Call this before a world asks whether there is a headset. */
export function playHeadset(): void {
  const headset = new XRDevice(metaQuest3)
  // Force this, because the browser has its own access to headsets, which would find none.
  headset.installRuntime({ forceInstall: true })
  Object.assign(window, { headset })
}
