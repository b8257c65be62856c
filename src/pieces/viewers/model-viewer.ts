// The 3D viewer's element, and where it finds its decoder. Only `loadModelViewer` imports this file.

import { DefaultLoadingManager } from 'three'
import decoder from 'three/examples/jsm/libs/draco/gltf/draco_decoder.wasm?url'
import wrapper from 'three/examples/jsm/libs/draco/gltf/draco_wasm_wrapper.js?url'

const OWN = 'decoders/'
const DECODERS: ReadonlyMap<string, string> = new Map([
  [`${OWN}draco_decoder.wasm`, decoder],
  [`${OWN}draco_wasm_wrapper.js`, wrapper],
])

// Left alone, the viewer would fetch the decoders for packed models from somebody else's server, and run them.
Object.assign(globalThis, {
  ModelViewerElement: { dracoDecoderLocation: OWN, ktx2TranscoderLocation: OWN, lottieLoaderLocation: OWN },
})
DefaultLoadingManager.setURLModifier((url) => DECODERS.get(url) ?? url)

// A function, so that a failed import can be tried again: this file itself runs only once.
export async function loadElement(): Promise<void> {
  const { ModelViewerElement } = await import('@google/model-viewer')
  // Left alone, the viewer would keep the last five models after they were closed.
  ModelViewerElement.modelCacheSize = 0
}
