import { compareNames } from '../data/shown.ts'
import type { LibraryFolder, LibraryTree } from '../data/tree.ts'

interface FolderRow extends LibraryFolder {
  depth: number
}

/** The folders directly inside `parent`, by name. null stands for the top. */
export const foldersIn = ({ folders }: Pick<LibraryTree, 'folders'>, parent: string | null): LibraryFolder[] =>
  folders.filter((folder) => folder.parent === parent).sort(compareNames)

/** All folders from the top down, each followed by the folders inside it. */
export const folderRows = (tree: Pick<LibraryTree, 'folders'>, parent: string | null = null, depth = 0): FolderRow[] =>
  foldersIn(tree, parent).flatMap((folder) => [{ ...folder, depth }, ...folderRows(tree, folder.id, depth + 1)])
