// Hands a text, a link or a file to another app, or saves a file where the user wants it.

import { toBase64 } from '#common/bytes.ts'
import { later, now } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { isThumbed } from '#common/thumbed.ts'

export interface SharedFile {
  name: string
  bytes: Uint8Array<ArrayBuffer>
  /** For example "application/json". */
  type?: string
  title: string
  /** The title above the list of apps, on phones that show one. */
  dialogTitle?: string
}

export interface Sharing {
  share(what: { title?: string; text?: string; url?: string; dialogTitle?: string }): Promise<void>
  shareFile(file: SharedFile): Promise<void>
  /** Deletes the files that earlier runs shared, each an hour after it was shared. Call this once at the start. */
  dropOldFiles(): Promise<void>
}

const canceled = (cause: unknown) => new Failure('declined', 'Sharing was canceled.', { cause })

/**
 * Shared files stay in this folder for at least an hour, because the other app often reads them only after the share
 * sheet has closed. After the hour, they are deleted: a file can hold a recovery phrase in plain words.
 */
const SHARED_FOLDER = 'shared'
const SHARED_FOR_MS = 60 * 60_000

const loadFiles = async () => {
  const { Filesystem, Directory } = await import('@capacitor/filesystem')
  return { Filesystem, directory: Directory.Cache }
}

/** Every shared file lies in a folder named after the time it was shared. */
const sharedAt = (time: string | number): string => `${SHARED_FOLDER}/${time}`

function dropAfterAnHour(time: number): void {
  later(Math.max(0, time + SHARED_FOR_MS - now()), async () => {
    const { Filesystem, directory } = await loadFiles()
    await Filesystem.rmdir({ path: sharedAt(time), directory, recursive: true }).catch(() => {})
  })
}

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
    const [{ Filesystem, directory }, { Share }] = await Promise.all([loadFiles(), import('@capacitor/share')])
    const time = now()
    dropAfterAnHour(time)
    const { uri } = await Filesystem.writeFile({
      path: `${sharedAt(time)}/${name}`,
      data: toBase64(bytes),
      directory,
      recursive: true,
    })
    try {
      await Share.share({ title, files: [uri], ...(dialogTitle && { dialogTitle }) })
    } catch (error) {
      throw /cancel/i.test(messageOf(error)) ? canceled(error) : error
    }
  },
  async dropOldFiles() {
    const { Filesystem, directory } = await loadFiles()
    const found = await Filesystem.readdir({ path: SHARED_FOLDER, directory }).catch(() => ({ files: [] }))
    for (const { name } of found.files) dropAfterAnHour(Number(name) || 0)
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
    // Only a phone's share sheet can save a file; on a computer, people expect it among their downloads.
    const onTouchScreen = isThumbed()
    if (!onTouchScreen || !navigator.canShare?.(sheet)) return download(file)
    try {
      await throughSheet(sheet)
    } catch (error) {
      if (error instanceof Failure) throw error
      // Most likely, the last tap is too long ago for the browser to open the sheet.
      download(file)
    }
  },
  dropOldFiles: async () => {},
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
