// The phone's view for web pages, which lies over the app's own page.
import { type Stop, stopWhenMade } from './subscription.ts'

export interface WebPage {
  url: string
  bar: {
    /**
     * "blank" shows no bar at all; "navigation" shows a title, and buttons to go back, to go forward and to close the
     * page.
     */
    kind: 'navigation' | 'blank'
    title?: string
    color: string
    textColor: string
    reload?: boolean
    /**
     * Don't set this: the plugin then refuses to open the page, whatever the `kind`. It is meant to add a magnifying
     * glass that calls `search` below.
     */
    search?: boolean
  }
  /** How many pixels of the app stay visible above and below the view. */
  above?: number
  below?: number
  userAgent: string
  /** Runs at the start of every document. */
  script: string
}

/** `view` is the id that `open` returned for the view concerned. Events may come before `open` has returned. */
export interface WebViewEvents {
  /** The view went to another address. */
  address(url: string, view?: string): void
  loaded(view?: string): void
  closed(view?: string): void
  search(): void
  /** The page, or a frame inside it, posted this message. */
  message(detail: unknown, view: string | undefined): void
}

export interface WebView {
  /** Returns the view's id. */
  open(page: WebPage): Promise<string>
  /** Closes the view with this id or, without one, the view in front. */
  close(view?: string): Promise<void>
  /** Hides the view without closing it; its page keeps running. */
  hide(): Promise<void>
  show(): Promise<void>
  reload(): Promise<void>
  goTo(url: string): Promise<void>
  run(script: string): Promise<void>
  /** Reaches the page as its window event "messageFromNative". */
  post(message: Record<string, unknown>): Promise<void>
  listen(events: WebViewEvents): Stop
}

const plugin = () => import('@capgo/capacitor-inappbrowser')

/** Android takes the icon from the phone app's own resources. */
const SEARCH_BUTTON = {
  ios: { iconType: 'sf-symbol', icon: 'magnifyingglass' },
  android: { iconType: 'vector', icon: 'ic_search', width: 24, height: 24 },
} as const

export const nativeWebView: WebView = {
  async open({ url, bar, above = 0, below = 0, userAgent, script }) {
    const { InAppBrowser, ToolBarType, BackgroundColor } = await plugin()
    const place = { x: 0, y: above, width: innerWidth, height: innerHeight - above - below }
    const { id } = await InAppBrowser.openWebView({
      url,
      title: bar.title ?? '',
      visibleTitle: Boolean(bar.title),
      toolbarType: bar.kind === 'blank' ? ToolBarType.BLANK : ToolBarType.NAVIGATION,
      toolbarColor: bar.color,
      toolbarTextColor: bar.textColor,
      showReloadButton: bar.reload ?? false,
      ...(bar.search && { buttonNearDone: SEARCH_BUTTON }),
      ...(above + below > 0 && place),
      customUserAgent: userAgent,
      backgroundColor: BackgroundColor.BLACK,
      activeNativeNavigationForWebview: true,
      preventDeeplink: false,
      closeModal: false,
      // Links to a new window open in this view. A second window would cover the page while the bar still shows the
      // first page's address.
      openBlankTargetInWebView: true,
      hiddenPopupWindow: true,
      // The plugin accepts a script only for a view that appears once its first page has loaded.
      isPresentAfterPageLoad: true,
      preShowScript: script,
      preShowScriptInjectionTime: 'documentStart',
    })
    return id
  },
  close: async (id) => void (await (await plugin()).InAppBrowser.close(id === undefined ? undefined : { id })),
  hide: async () => (await plugin()).InAppBrowser.hide(),
  show: async () => (await plugin()).InAppBrowser.show(),
  reload: async () => void (await (await plugin()).InAppBrowser.reload()),
  goTo: async (url) => void (await (await plugin()).InAppBrowser.setUrl({ url })),
  run: async (code) => (await plugin()).InAppBrowser.executeScript({ code }),
  post: async (detail) => (await plugin()).InAppBrowser.postMessage({ detail }),
  listen(events) {
    const made = plugin().then(({ InAppBrowser }) =>
      Promise.all([
        InAppBrowser.addListener('urlChangeEvent', ({ id, url }) => events.address(url, id)),
        InAppBrowser.addListener('browserPageLoaded', ({ id }) => events.loaded(id)),
        InAppBrowser.addListener('closeEvent', ({ id }) => events.closed(id)),
        InAppBrowser.addListener('buttonNearDoneClick', () => events.search()),
        InAppBrowser.addListener('popupWindowOpened', ({ id }) => void InAppBrowser.close({ id }).catch(() => {})),
        InAppBrowser.addListener('messageFromWebview', ({ id, detail }) => events.message(detail, id)),
      ]),
    )
    return stopWhenMade(
      made.then((handles) => ({
        remove: async () => void (await Promise.all(handles.map((handle) => handle.remove()))),
      })),
    )
  },
}
