// How the phone starts the app, hands it links and sends it to the back.
import { type Stop, stopWhenMade } from './subscription.ts'

export interface AppLife {
  /** The link that the app was started with. */
  launchLink(): Promise<string | null>
  /** Calls the listener with each link that the phone hands to the app, perhaps also the one that started it. */
  onLink(listener: (link: string) => void): Stop
  /** Calls the listener when the app comes to the front (true) or goes to the back. */
  onFront(listener: (front: boolean) => void): Stop
}

export const nativeLife: AppLife = {
  async launchLink() {
    const { App } = await import('@capacitor/app')
    return (await App.getLaunchUrl())?.url || null
  },
  onLink: (listener) =>
    stopWhenMade(import('@capacitor/app').then(({ App }) => App.addListener('appUrlOpen', ({ url }) => listener(url)))),
  onFront: (listener) =>
    stopWhenMade(
      import('@capacitor/app').then(({ App }) =>
        App.addListener('appStateChange', ({ isActive }) => listener(isActive)),
      ),
    ),
}

export const browserLife: AppLife = {
  // A browser opens links in tabs and hands none to a page.
  launchLink: async () => null,
  onLink: () => () => {},
  onFront(listener) {
    const tell = () => listener(!document.hidden)
    document.addEventListener('visibilitychange', tell)
    return () => document.removeEventListener('visibilitychange', tell)
  },
}
