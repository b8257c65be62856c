// What the phone app's own plugins do: install an update, send everything through Tor, tell why the app last ended.
import { platform } from '../platform.ts'
import { type Stop, stopWhenMade } from './subscription.ts'

export interface UpdateAnswer {
  /** The phone must first allow installing from this app. */
  needsPermission?: boolean
}

export interface Updater {
  /** Downloads the package and opens the phone's installer. `onPercent` is told how far the download is. */
  install(url: string, onPercent?: (percent: number) => void): Promise<UpdateAnswer>
}

export interface TorState {
  on: boolean
  status: string
  /** How far Tor has started, in percent. */
  progress?: number
  error?: string
}

export interface Tor {
  state(): Promise<TorState>
  set(on: boolean): Promise<TorState>
  listen(listener: (state: TorState) => void): Stop
}

/** Android's record of how the app last ended. */
export interface ExitRecord {
  known: boolean
  at?: number
  reason?: number
  importance?: number
  status?: number
  /** Memory in kilobytes. */
  pss?: number
  rss?: number
}

const plugins = () => import('./own-plugins.ts')

export const nativeUpdater: Updater = {
  async install(url, onPercent) {
    const { updater } = await plugins()
    const progress = onPercent && updater.addListener('progress', ({ percent }) => onPercent(percent))
    const stop = progress && stopWhenMade(progress)
    try {
      return await updater.install({ url })
    } finally {
      stop?.()
    }
  },
}

export const nativeTor: Tor = {
  state: async () => (await plugins()).tor.state(),
  set: async (on) => (await plugins()).tor.set({ on }),
  listen: (listener) => stopWhenMade(plugins().then(({ tor }) => tor.addListener('tor', listener))),
}

/** How the app last ended; null if this is not an Android phone. */
export const lastExit = async (): Promise<ExitRecord | null> =>
  platform === 'android' ? (await plugins()).exitReasons.last() : null
