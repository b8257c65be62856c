// A sound output for tests: it notes what was played and stays silent.
import { vi } from 'vitest'

class Setting {
  constructor(public value = 0) {}
  setValueAtTime() {}
  linearRampToValueAtTime() {}
  exponentialRampToValueAtTime() {}
}

/**
 * Replaces the browser's sound output with a silent one. `pressed`: whether the user has already pressed something on
 * the page.
 */
export function fakeAudio({ pressed = true } = {}) {
  const heard = {
    /** The settings of every source that was started, and of the nodes that its sound went through. */
    played: [] as Record<string, unknown>[],
    gains: [] as Setting[],
    state: 'none' as 'none' | 'running' | 'suspended',
    press: () => vi.stubGlobal('navigator', { userActivation: { hasBeenActive: true } }),
  }
  class FakeNode {
    next: FakeNode | null = null
    gain: Setting
    frequency = new Setting()
    constructor(
      public context: unknown,
      public options: Record<string, unknown>,
    ) {
      this.gain = new Setting(Number(options.gain ?? 0))
      if ('gain' in options) heard.gains.push(this.gain)
    }
    connect(next: FakeNode) {
      this.next = next
      return next
    }
    start() {
      const settings: Record<string, unknown> = {}
      for (let node: FakeNode | null = this; node?.options; node = node.next) {
        for (const [name, value] of Object.entries(node.options)) settings[name] ??= value
      }
      heard.played.push(settings)
    }
    stop() {}
  }
  class FakeContext {
    currentTime = 0
    destination = {}
    async resume() {
      heard.state = 'running'
    }
    async suspend() {
      heard.state = 'suspended'
    }
    async decodeAudioData() {
      return { duration: 1 }
    }
  }
  for (const node of ['Oscillator', 'Gain', 'AudioBufferSource', 'StereoPanner', 'DynamicsCompressor'])
    vi.stubGlobal(`${node}Node`, FakeNode)
  vi.stubGlobal('AudioContext', FakeContext)
  vi.stubGlobal('navigator', { userActivation: { hasBeenActive: pressed } })
  return heard
}
