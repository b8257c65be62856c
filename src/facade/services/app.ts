// The `app` group: what the phone does for the app. Each export is a member.
import { fromBase64 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { APP_VERSION } from '#common/version.ts'
import { openTab } from '#phone/open-tab.ts'
import { phone } from '#phone/phone.ts'
import type { UpdateAnswer } from '#phone/plugins/own.ts'
import { isWebAddress } from './web-address.ts'

const NAME_MAX = 160
const NAMELESS = 'quenrix-file'

export const version = async (): Promise<string> => APP_VERSION

/** Opens a web address outside the app; ignores anything else. */
export async function openExternal(url: string): Promise<true> {
  if (isWebAddress(url)) openTab(url)
  return true
}

export async function share({ title, text, url }: { title?: string; text?: string; url?: string }): Promise<true> {
  await phone.sharing.share({ title, text, url, dialogTitle: title || 'Share' })
  return true
}

/** "a:b*c" → "a b c" */
const fileNameOf = (name: unknown): string =>
  (typeof name === 'string' ? name : '')
    .replace(/[\\/:*?"<>|]+/g, ' ')
    .trim()
    .slice(0, NAME_MAX) || NAMELESS

export async function saveFile(file: { name: string; base64: string }): Promise<{ saved: true; name: string }> {
  const name = fileNameOf(file.name)
  await phone.sharing.shareFile({ name, bytes: fromBase64(file.base64), title: name, dialogTitle: 'Save it' })
  return { saved: true, name }
}

/** Installs an update, but only if the package comes from the maker's own site. */
export async function installUpdate(url: string, onPercent?: (percent: number) => void): Promise<UpdateAnswer> {
  if (!isOwnPackage(url)) throw new Failure('refused', 'That update is not from the maker of Quenrix.')
  if (!phone.updater) throw new Failure('refused', 'Load this page again to update.')
  return phone.updater.install(url, onPercent)
}

function isOwnPackage(url: string): boolean {
  if (!URL.canParse(url)) return false
  const { protocol, host, username, password } = new URL(url)
  return protocol === 'https:' && host === new URL(hosts.productSite).host && !username && !password
}
