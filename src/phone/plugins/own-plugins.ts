// The app's own native plugins. Import this module lazily, and never let a promise resolve to a plugin itself: a plugin
// seems to have every method, even "then".
import { type PluginListenerHandle, registerPlugin } from '@capacitor/core'
import type { ExitRecord, TorState, UpdateAnswer } from './own.ts'

interface UpdaterPlugin {
  /** The address is that of the Android package, on iPhones, too. */
  install(options: { url: string }): Promise<UpdateAnswer>
  addListener(event: 'progress', listener: (progress: { percent: number }) => void): Promise<PluginListenerHandle>
}

interface TorPlugin {
  state(): Promise<TorState>
  set(options: { on: boolean }): Promise<TorState>
  addListener(event: 'tor', listener: (state: TorState) => void): Promise<PluginListenerHandle>
}

interface ExitReasonsPlugin {
  last(): Promise<ExitRecord>
}

export const updater = registerPlugin<UpdaterPlugin>('Updater')
export const tor = registerPlugin<TorPlugin>('Tor')
export const exitReasons = registerPlugin<ExitReasonsPlugin>('ExitReasons')
