// The home screen, in its layouts for phones and for wide screens. The open windows are passed in as children, so they
// keep their state when the phone is turned and the layout changes.
import { Activity, type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react'
import type { AppEntry } from '#apps/app.ts'
import type { LookSettings } from '#common/types/look.ts'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { useWindows } from '../windows/open-windows.ts'
import type { Opener } from '../windows/window.ts'
import { topWindow } from '../windows/window-list.ts'
import { catalogueOf } from './catalogue/catalogue.ts'
import { type HomeDesk, HomeDeskProvider } from './desk.ts'
import styles from './desktop-home.module.css'
import { PickFeatured } from './featured/pick-featured.tsx'
import { OpenFolder } from './folders/open-folder.tsx'
import { useHome } from './home.ts'
import { Launcher } from './launcher/launcher.tsx'
import { PhoneBar } from './phone/phone-bar.tsx'
import { PhoneHome } from './phone/phone-home.tsx'
import { Recents } from './phone/recents.tsx'
import { Surface } from './surface.tsx'
import { DeskIcons } from './wide/desk-icons.tsx'
import { Taskbar } from './wide/taskbar.tsx'

interface DesktopHomeProps {
  /**
   * Whether to use the phone's layout, which shows one app at a time. The other layout is a wide desktop with a
   * taskbar.
   */
  phone: boolean
  look: LookSettings
  opener: Opener
  /** `appsThere()`, the apps that the network lists, and those that only founders have. */
  apps: readonly AppEntry[]
  /** Small apps and sites that the user installed. */
  installed?: readonly AppEntry[]
  /** How much is unread, by the app's id. */
  unread?: Readonly<Record<string, number>>
  /** Whether the user may pick the featured apps for everybody. */
  isFeaturer?: boolean
  /** The satoshis in all wallets together; null while this is not known. */
  money: number | null
  onWallet: () => void
  /**
   * Whether the desktop is shown, and not a screen of the wallet. While it is hidden, its dialogs are not drawn, and
   * nothing moves.
   */
  shown: boolean
  /** What is shown over the home: the open windows and the chat. */
  children?: ReactNode
  /** What else to show in the taskbar. */
  trays?: ReactNode
}

const DeskThings = lazyScreen(() => import('./things/things.tsx'))
const DeskMascot = lazyScreen(() => import('./mascot/mascot.tsx'))

const NOTHING: readonly AppEntry[] = []
const NONE = {}

function useHomeDesk(props: DesktopHomeProps): HomeDesk {
  const { phone, look, opener, apps, installed = NOTHING, unread = NONE, isFeaturer = false, money, onWallet } = props
  const catalogue = useMemo(() => catalogueOf(apps, installed), [apps, installed])
  return useMemo(
    () => ({ look, phone, opener, catalogue, money, unread, isFeaturer, onWallet }),
    [look, phone, opener, catalogue, money, unread, isFeaturer, onWallet],
  )
}

/** The home and the open windows. It fills the element around it. */
export function DesktopHome(props: DesktopHomeProps) {
  const { phone, look, money, shown, children, trays } = props
  const { launcher, recents, featuring } = useHome()
  const [desk, area] = useRoomForIcons()
  const isHome = !topWindow(useWindows())
  return (
    <HomeDeskProvider value={useHomeDesk(props)}>
      <div ref={desk} data-retro="desktop" className={styles.desk}>
        {(!phone || isHome || recents !== null) && (
          <Surface floor={phone ? PHONE_KEYS : TASKBAR} seat={phone ? 0.7 : 0.6} />
        )}
        {phone ? (
          <>
            <PhoneHome />
            <Recents />
          </>
        ) : (
          <>
            <DeskIcons area={area} shown={shown} />
            {/* While a screen of the wallet is shown, the widgets and the mascot do nothing, but keep their state. */}
            <Activity mode={shown ? 'visible' : 'hidden'}>
              {area && <OnDesk look={look} money={money} {...area} />}
            </Activity>
          </>
        )}
        {children}
        {phone ? <PhoneBar /> : <Taskbar trays={trays} />}
        {shown && launcher && <Launcher />}
        {shown && phone && <OpenFolder />}
        {shown && featuring && <PickFeatured />}
      </div>
    </HomeDeskProvider>
  )
}

interface OnDeskProps {
  look: LookSettings
  money: number | null
  width: number
  /** The height of the desktop, without the taskbar. */
  height: number
}

/** The widgets on the wide desktop, and the mascot on its taskbar. */
const OnDesk = ({ look: { things, clock, vyk }, money, width, height }: OnDeskProps) => (
  <>
    {things.length > 0 && (
      <AppErrorBoundary name="Things on the desktop" quiet>
        <DeskThings things={things} clock={clock} money={money} board={{ width, height: height + TASKBAR }} />
      </AppErrorBoundary>
    )}
    {vyk && (
      <AppErrorBoundary name="The vyk on the taskbar" quiet>
        <DeskMascot {...vyk} width={width} />
      </AppErrorBoundary>
    )}
  </>
)

const PHONE_KEYS = 50
const TASKBAR = 34

/**
 * Returns a ref for the element to measure, and the size of the area above the taskbar. The size is null until it has
 * been measured.
 */
function useRoomForIcons() {
  const element = useRef<HTMLDivElement>(null)
  const [area, setArea] = useState<{ width: number; height: number } | null>(null)
  useLayoutEffect(() => {
    const desk = element.current
    if (!desk) return
    const measure = () => {
      const { clientWidth: width, clientHeight: height } = desk
      // A hidden desktop has no size. Its icons stay where they are.
      if (width > 0)
        setArea((old) =>
          old?.width === width && old.height === height - TASKBAR ? old : { width, height: height - TASKBAR },
        )
    }
    measure()
    const resized = new ResizeObserver(measure)
    resized.observe(desk)
    return () => resized.disconnect()
  }, [])
  return [element, area] as const
}
