// A headset that a script wears, for stages and tests: `window.headset` is the device, with its controllers and their sticks.
import { metaQuest3, XRDevice } from 'iwer'

/** Call it before a world asks whether there is one. */
export function playHeadset(): void {
  const headset = new XRDevice(metaQuest3)
  // This browser's own way to a headset finds none.
  headset.installRuntime({ forceInstall: true })
  Object.assign(window, { headset })
}
