// Handing a text, a link or a file to another app, or a file to a folder of the user's choice.
import { toBase64 } from '#common/bytes.ts'
import { later } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'

export interface SharedFile {
  name: string
  bytes: Uint8Array<ArrayBuffer>
  /** For example "application/json". */
  type?: string
  title: string
  /** What stands above the list of apps, where the phone shows one. */
  dialogTitle?: string
}

export interface Sharing {
  share(what: { title?: string; text?: string; url?: string; dialogTitle?: string }): Promise<void>
  shareFile(file: SharedFile): Promise<void>
}

const canceled = (cause: unknown) => new Failure('declined', 'Sharing was canceled.', { cause })

/** Shared files can hold a recovery phrase in plain words, so none stays longer than the other app needs to take it. */
const SHARED_FOLDER = 'shared'
const SHARED_FOR_MS = 10 * 60_000

async function clearShared(): Promise<void> {
  const { Filesystem, Directory } = await import('@capacitor/filesystem')
  await Filesystem.rmdir({ path: SHARED_FOLDER, directory: Directory.Cache, recursive: true }).catch(() => {})
}

let keepShared = (): void => {}

export const nativeSharing: Sharing = {
  async share(what) {
    const { Share } = await import('@capacitor/share')
    try {
      await Share.share(what)
    } catch (error) {
      throw /cancel/i.test(messageOf(error)) ? canceled(error) : error
    }
  },
  async shareFile({ name, bytes, title, dialogTitle }) {
    const [{ Filesystem, Directory }, { Share }] = await Promise.all([
      import('@capacitor/filesystem'),
      import('@capacitor/share'),
    ])
    keepShared()
    await clearShared()
    const { uri } = await Filesystem.writeFile({
      path: `${SHARED_FOLDER}/${name}`,
      data: toBase64(bytes),
      directory: Directory.Cache,
      recursive: true,
    })
    keepShared = later(SHARED_FOR_MS, () => void clearShared())
    try {
      await Share.share({ title, files: [uri], ...(dialogTitle && { dialogTitle }) })
    } catch (error) {
      throw /cancel/i.test(messageOf(error)) ? canceled(error) : error
    }
  },
}

export const browserSharing: Sharing = {
  async share({ title, text, url }) {
    if (!navigator.share) throw new Failure('refused', 'This browser has no way to share. Copy the text instead.')
    await throughSheet({ ...(title && { title }), ...(text && { text }), ...(url && { url }) })
  },
  async shareFile({ name, bytes, type = 'application/octet-stream', title }) {
    const file = new File([bytes], name, { type })
    const sheet = { title, files: [file] }
    // Only phones have a sheet from which a file can be kept; on a computer people expect it among their downloads.
    const onTouchScreen = matchMedia('(pointer: coarse)').matches
    if (!onTouchScreen || !navigator.canShare?.(sheet)) return download(file)
    try {
      await throughSheet(sheet)
    } catch (error) {
      if (error instanceof Failure) throw error
      // The tap that asked for it is too long ago for the sheet.
      download(file)
    }
  },
}

async function throughSheet(what: ShareData): Promise<void> {
  try {
    await navigator.share(what)
  } catch (error) {
    throw error instanceof DOMException && error.name === 'AbortError' ? canceled(error) : error
  }
}

function download(file: File): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = file.name
  link.click()
  later(60_000, () => URL.revokeObjectURL(link.href))
}
