import { type PlacedFile, placed } from './folder.ts'

/**
 * Returns the files that were dropped, including everything in folders. If the browser can't open folders, returns just
 * the plain list of files.
 */
export async function droppedFiles({ items, files }: DataTransfer): Promise<PlacedFile[]> {
  // Read both before waiting for anything, since they are gone when the drop is over.
  const entries = [...items].flatMap((item) => item.webkitGetAsEntry?.() ?? [])
  const plain = placed([...files])
  const found: PlacedFile[] = []
  for (const entry of entries) await walk(entry, '', found)
  return found.length > 0 ? found : plain
}

async function walk(entry: FileSystemEntry, above: string, found: PlacedFile[]): Promise<void> {
  const path = above + entry.name
  if (isFolder(entry)) for (const inside of await entriesIn(entry)) await walk(inside, `${path}/`, found)
  else found.push({ file: await fileOf(entry as FileSystemFileEntry), path })
}

const isFolder = (entry: FileSystemEntry): entry is FileSystemDirectoryEntry => entry.isDirectory

const fileOf = (entry: FileSystemFileEntry) => new Promise<File>((resolve, reject) => entry.file(resolve, reject))

/** A folder returns its entries in parts, and an empty part at the end. */
async function entriesIn(folder: FileSystemDirectoryEntry): Promise<FileSystemEntry[]> {
  const reader = folder.createReader()
  const all: FileSystemEntry[] = []
  for (;;) {
    const part = await new Promise<FileSystemEntry[]>((resolve, reject) => reader.readEntries(resolve, reject))
    if (part.length === 0) return all
    all.push(...part)
  }
}
