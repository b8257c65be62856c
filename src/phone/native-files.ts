// The app's folder on a phone, through the files plugin.
import { utf8 } from '#common/bytes.ts'
import { messageOf } from '#common/errors.ts'
import type { Files } from './files.ts'

export function nativeFiles(): Files {
  /** Loads the plugin, along with its names for the app's folder and the text encoding. */
  const plugin = async () => {
    const { Filesystem, Directory, Encoding } = await import('@capacitor/filesystem')
    return { Filesystem, directory: Directory.Data, encoding: Encoding.UTF8 }
  }

  const size = async (path: string): Promise<number | null> => {
    const { Filesystem, directory } = await plugin()
    return nullWhenMissing(async () => (await Filesystem.stat({ path, directory })).size)
  }

  const writtenAt = async (path: string): Promise<number | null> => {
    const { Filesystem, directory } = await plugin()
    const known = await nullWhenMissing(async () => (await Filesystem.stat({ path, directory })).mtime)
    return known || null
  }

  const move = async (from: string, to: string): Promise<void> => {
    const { Filesystem, directory } = await plugin()
    await Filesystem.rename({ from, to, directory, toDirectory: directory })
  }

  const remove = async (path: string): Promise<void> => {
    const { Filesystem, directory } = await plugin()
    await nullWhenMissing(() => Filesystem.deleteFile({ path, directory }))
  }

  return {
    size,
    writtenAt,
    measure: (text) => utf8(text).length,
    remove,
    async read(path) {
      const { Filesystem, directory, encoding } = await plugin()
      return nullWhenMissing(async () => {
        const { data } = await Filesystem.readFile({ path, directory, encoding })
        return typeof data === 'string' ? data : data.text()
      })
    },
    async write(path, data) {
      const { Filesystem, directory, encoding } = await plugin()
      await Filesystem.writeFile({ path, data, directory, encoding })
    },
    async rename(from, to) {
      if (from === to) return
      try {
        // Some phones refuse to replace a file. There, the old file is moved aside until the new one is in place.
        await move(from, to)
      } catch (error) {
        if ((await size(from)) === null || (await size(to)) === null) throw error
        const aside = `${to}.replaced`
        await remove(aside)
        await move(to, aside)
        try {
          await move(from, to)
        } catch (failure) {
          await move(aside, to)
          throw failure
        }
        await remove(aside)
      }
    },
    async list() {
      const { Filesystem, directory } = await plugin()
      const { files } = await Filesystem.readdir({ path: '', directory })
      return files.filter((file) => file.type === 'file').map((file) => file.name)
    },
  }
}

/** The words with which the plugin's errors say that a file is missing. */
const MISSING = /does not exist|ENOENT|not found/i

async function nullWhenMissing<Result>(ask: () => Promise<Result>): Promise<Result | null> {
  try {
    return await ask()
  } catch (error) {
    if (MISSING.test(messageOf(error))) return null
    throw error
  }
}
