/*
 * Draws the browser from the tab state passed in as `browser`; changes go out through
 * `changeWindows` or the opener and come back as new props. The single field `panel` says whether
 * the menu, the site details or the tab switcher is open, so two of them cannot be open together.
 * Each tab has a page of its own: the start page if it has no address, the site itself if the
 * address is on chain, and otherwise a card with a button that opens the web page.
 */
import { isOnChain, siteShortLabel } from '#common/addresses/site-labels.ts'
import { counted } from '#common/texts/numbers.ts'
import { addToHistory } from '#ui/browser/book.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { Icon } from '#ui/icon.tsx'
import { useDesk } from '../home/desk.ts'
import type { DesktopOpener } from '../opening/opener.ts'
import { ask } from '../opening/questions.ts'
import { shownTab, withBrowser, withTabFields } from '../windows/browser-tabs.ts'
import { changeWindows } from '../windows/open-windows.ts'
import type { BrowserTab, BrowserTabs } from '../windows/window.ts'
import { BookmarkStar } from './bookmark-star.tsx'
import { BrowserMenu } from './browser-menu.tsx'
import styles from './browser-window.module.css'
import { NewTab } from './new-tab.tsx'
import { SiteInfoPanel } from './site-info-panel.tsx'
import { useBook } from './start/use-book.ts'
import { tabTitle } from './tab-title.ts'

/**
 * The dynamic import keeps the site view and what it imports out of this module's own static
 * imports.
 */
const ChainSiteView = lazyScreen(() => import('./chain-site/chain-site-view.tsx'))

interface BrowserWindowProps {
  /**
   * The id of this window. When the window is closed, the questions that its pages ask the user are answered with a no.
   */
  id: number
  browser: BrowserTabs
  opener: DesktopOpener
}

/**
 * Hands the fields to an updater that works on the window list it is given, not on the props that
 * were drawn last.
 */
const change = (fields: Partial<BrowserTabs>) => changeWindows((windows) => withBrowser(windows, fields))

/**
 * The current address wins over the one in `url`, and null means that the tab has neither. A tab
 * with url A and current B counts as being at B.
 */
const placeOf = ({ current, url }: BrowserTab): string | null => current ?? url

/**
 * The browser. A wide screen has its tabs in the title bar, and a phone has a button that lists them. Web pages are not
 * drawn here: they open on top of the app or, if the app itself runs in a web browser, in a new tab there.
 */
export function BrowserWindow({ id, browser, opener }: BrowserWindowProps) {
  const { phone } = useDesk()
  // The tabs show the user's own names for pages, so draw them again when those change.
  useBook()
  // All tabs are drawn below, and those not shown are only hidden. A site therefore keeps its
  // frame, its back list and its scroll position while another tab or the switcher is in front.
  // Drawing only the shown tab would start each site anew on every switch.
  const { tabs, shown, panel } = browser
  const isSwitching = panel === 'switcher'
  const tab = shownTab(browser)
  // The tools for a page depend on this: there may be no shown tab at all, and a shown tab may
  // still be on its start page.
  const hasPage = tab !== undefined && placeOf(tab) !== null
  // Makes a press handler for one panel. With the menu open, `toggle('menu')` sets null and closes
  // it, while `toggle('info')` puts the site details in its place.
  const toggle = (which: NonNullable<BrowserTabs['panel']>) => () => change({ panel: panel === which ? null : which })
  const size = phone ? 20 : 16
  const closePanel = () => change({ panel: null })
  const tools = (
    <>
      <BookmarkStar tab={tab} />
      {!phone && hasPage && (
        <IconButton label="This site: address and nickname" title="Address and nickname" onClick={toggle('info')}>
          <Icon name="chain" size={size} />
        </IconButton>
      )}
      <IconButton label="History and bookmarks" onClick={toggle('menu')}>
        <Icon name="menu" size={size} />
      </IconButton>
      <IconButton label="New tab" onClick={() => opener.openBrowserTab(null)}>
        <Icon name="add" size={size} />
      </IconButton>
    </>
  )
  // The `id` here is the tab's and hides the window's `id`. The panel closes along with the switch
  // because the site details take their first values from the tab they were opened for; left open,
  // they would show the old tab's nickname beside the new tab's address.
  const show = ({ id }: BrowserTab) => change({ shown: id, panel: null })
  return (
    <>
      {phone ? (
        <>
          <AppTop title="Browser" />
          <div className={styles.bar}>
            <button
              type="button"
              disabled={!hasPage}
              aria-label={hasPage ? 'This site: address and nickname' : 'Browser'}
              className={styles.site}
              onClick={toggle('info')}
            >
              <span>{tab && hasPage ? tabTitle(tab) : 'New tab'}</span>
              {hasPage && <Icon name="open" size={16} />}
            </button>
            {tools}
            <IconButton label={counted(tabs.length, 'tab')} aria-pressed={isSwitching} onClick={toggle('switcher')}>
              <span className={styles.count}>{tabs.length}</span>
            </IconButton>
          </div>
        </>
      ) : (
        <AppTop tabs={<Tabs look="strip" browser={browser} opener={opener} choose={show} />} tools={tools} />
      )}
      {panel === 'menu' && (
        <BrowserMenu
          onClose={closePanel}
          onOpen={(url) => {
            // The menu does not close itself when a row is pressed, so it is done here.
            closePanel()
            opener.openBrowserTab(url)
          }}
        />
      )}
      {panel === 'info' && tab && hasPage && <SiteInfoPanel tab={tab} onClose={closePanel} />}
      {isSwitching && (
        <Page>
          <Tabs look="cards" browser={browser} opener={opener} choose={({ id }) => opener.showTab(id)} />
          <Button icon={<Icon name="add" size={16} />} onClick={() => opener.openBrowserTab(null)}>
            New tab
          </Button>
        </Page>
      )}
      {tabs.map((tab) => (
        <div key={tab.id} hidden={isSwitching || tab.id !== shown} className={styles.page}>
          <TabPage id={id} tab={tab} opener={opener} />
        </div>
      ))}
    </>
  )
}

/**
 * `id` is the window's and is used only to tie a site's questions to this window; the actions on
 * the tab itself go by `tab.id`.
 */
function TabPage({ id, tab, opener }: { id: number; tab: BrowserTab; opener: DesktopOpener }) {
  const place = placeOf(tab)
  if (!place) return <NewTab tabId={tab.id} opener={opener} />
  // The address is the key, so going to another site mounts a new view, and the old site's back
  // list and typed text do not carry over. A change of `at` alone keeps the view and reaches it as
  // a prop.
  if (isOnChain(place))
    return (
      <AppErrorBoundary name={tab.title}>
        <ChainSiteView
          key={place}
          url={place}
          at={tab.at}
          onTitle={(title) => {
            // A site enters the history here, when its name has been read, and not when the tab
            // opens. A page on chain that has no name reports no title, so this adds nothing for
            // it.
            changeWindows((windows) => withTabFields(windows, tab.id, { title }))
            addToHistory(place, title)
          }}
          onClose={() => opener.closeTab(tab.id)}
          onGo={(text) => opener.openInTab(tab.id, text)}
          onAsk={(question) => ask(id, question)}
        />
      </AppErrorBoundary>
    )
  // A web page is not drawn in the window, so its tab holds this card, from which the user can
  // bring the page up again.
  return (
    <Page>
      <section className={styles.card}>
        <h2>This tab</h2>
        <b>{tabTitle(tab)}</b>
        <small>{place}</small>
        <Button kind="main" onClick={() => opener.showTab(tab.id)}>
          Open
        </Button>
        <p className="quiet">Only in the phone app can a page ask this wallet to sign you in or to pay.</p>
      </section>
    </Page>
  )
}

/**
 * `choose` is left to the caller because the two looks differ: the strip sets the shown tab and
 * closes the panel itself, while the cards go through the opener's `showTab`.
 */
interface TabsProps extends Omit<BrowserWindowProps, 'id'> {
  look: 'strip' | 'cards'
  choose: (tab: BrowserTab) => void
}

/**
 * The `auxclick` event also fires for the right button, so the check for 1 lets only the middle
 * button close a tab. The marks for the shown tab become undefined rather than false, because
 * React would write out `data-shown="false"`, and a style that asks only whether the attribute
 * exists would then match each tab.
 */
const Tabs = ({ look, browser: { tabs, shown }, opener, choose }: TabsProps) => (
  <ul aria-label="Tabs" className={styles[look]}>
    {tabs.map((tab) => (
      <li key={tab.id} data-shown={tab.id === shown || undefined}>
        <button
          type="button"
          title={placeOf(tab) ?? 'New tab'}
          aria-current={tab.id === shown || undefined}
          onClick={() => choose(tab)}
          onAuxClick={({ button }) => button === 1 && opener.closeTab(tab.id)}
        >
          <span aria-hidden="true">{tab.url ? '🌐' : '✦'}</span>
          <span>
            {tabTitle(tab)}
            {look === 'cards' && <small>{siteShortLabel(placeOf(tab) ?? 'new tab')}</small>}
          </span>
        </button>
        <IconButton label={`Close ${tabTitle(tab)}`} onClick={() => opener.closeTab(tab.id)}>
          <Icon name="close" size={16} />
        </IconButton>
      </li>
    ))}
  </ul>
)
