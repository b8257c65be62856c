// Sites on chain that the user put on the home screen.
import { now } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { like, listOf, maybe, number, type Read, readAs, record, text } from '#common/shape.ts'
import { keepChoice, readStoredJson } from '#common/storage/storage.ts'

const KEY = 'quenrix.sites.installed'

const InstalledSite = record({
  /** The outpoint of the site. */
  address: like(/^[0-9a-f]{64}_\d+$/),
  name: text,
  /** The URL of the site's icon. */
  icon: maybe(text),
  /** Milliseconds. */
  at: number,
})
export type InstalledSite = Read<typeof InstalledSite>

export const listInstalledSites = (): InstalledSite[] => readAs(listOf(InstalledSite), readStoredJson(KEY)) ?? []

function change(sites: readonly InstalledSite[]): void {
  keepChoice(KEY, sites)
  announce('quenrix:sites-installed')
}

const others = (address: string) => listInstalledSites().filter((site) => site.address !== address)

export const installSite = (site: Omit<InstalledSite, 'at'>): void =>
  change([...others(site.address), { ...site, at: now() }])

export const uninstallSite = (address: string): void => change(others(address))
