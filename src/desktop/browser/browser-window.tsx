import { isOnChain, siteShortLabel } from '#common/addresses/site-labels.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Empty } from '#ui/empty.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { useDesk } from '../home/desk.ts'
import type { DesktopOpener } from '../opening/opener.ts'
import { shownTab, withBrowser } from '../windows/browser-tabs.ts'
import { changeWindows } from '../windows/open-windows.ts'
import type { BrowserTab, BrowserTabs } from '../windows/window.ts'
import styles from './browser-window.module.css'
import { NewTab } from './new-tab.tsx'

interface BrowserWindowProps {
  browser: BrowserTabs
  opener: DesktopOpener
}

const change = (fields: Partial<BrowserTabs>) => changeWindows((windows) => withBrowser(windows, fields))

const placeOf = ({ current, url }: BrowserTab): string | null => current ?? url

/** The browser: its tabs in the title bar, and the page of each below. Web pages themselves lie over the app. */
export function BrowserWindow({ browser, opener }: BrowserWindowProps) {
  const { phone } = useDesk()
  const { tabs, shown, panel } = browser
  const isSwitching = panel === 'switcher'
  const newTab = (
    <IconButton label="New tab" onClick={() => opener.openBrowserTab(null)}>
      <Icon name="add" size={phone ? 20 : 16} />
    </IconButton>
  )
  const show = ({ id }: BrowserTab) => change({ shown: id, panel: null })
  return (
    <>
      {phone ? (
        <AppTop
          title={shownTab(browser)?.title ?? 'Browser'}
          tools={
            <>
              {newTab}
              <IconButton
                label={`${tabs.length} tabs`}
                aria-pressed={isSwitching}
                onClick={() => change({ panel: isSwitching ? null : 'switcher' })}
              >
                <span className={styles.count}>{tabs.length}</span>
              </IconButton>
            </>
          }
        />
      ) : (
        <AppTop tabs={<Tabs look="strip" {...{ browser, opener }} choose={show} />} tools={newTab} />
      )}
      {isSwitching && (
        <Page>
          <Tabs look="cards" {...{ browser, opener }} choose={({ id }) => opener.showTab(id)} />
          <Button icon={<Icon name="add" size={16} />} onClick={() => opener.openBrowserTab(null)}>
            New tab
          </Button>
        </Page>
      )}
      {tabs.map((tab) => (
        <div key={tab.id} hidden={isSwitching || tab.id !== shown} className={styles.page}>
          <Page>
            <TabPage tab={tab} opener={opener} />
          </Page>
        </div>
      ))}
    </>
  )
}

function TabPage({ tab, opener }: { tab: BrowserTab; opener: DesktopOpener }) {
  const place = placeOf(tab)
  if (!place) return <NewTab onGo={(text) => opener.openInTab(tab.id, text)} />
  if (isOnChain(place)) return <Empty title={tab.title} text="This version shows no sites that stand on the chain." />
  return (
    <section className={styles.card}>
      <h2>This tab</h2>
      <b>{tab.title}</b>
      <small>{place}</small>
      <Button kind="main" onClick={() => opener.showTab(tab.id)}>
        Open
      </Button>
    </section>
  )
}

interface TabsProps extends BrowserWindowProps {
  look: 'strip' | 'cards'
  choose: (tab: BrowserTab) => void
}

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
            {tab.title}
            {look === 'cards' && <small>{siteShortLabel(placeOf(tab) ?? 'new tab')}</small>}
          </span>
        </button>
        <IconButton label={`Close ${tab.title}`} onClick={() => opener.closeTab(tab.id)}>
          <Icon name="close" size={16} />
        </IconButton>
      </li>
    ))}
  </ul>
)
