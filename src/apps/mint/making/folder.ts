// Turns a folder into a collection: its subfolders are the layers, and their pictures are the choices. Without
// subfolders, the folder itself is the only layer.
import { Failure } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'

interface FolderVariant {
  name: string
  weight: number
  file: File
}

export interface FolderLayer {
  name: string
  variants: FolderVariant[]
}

export interface LayerFolder {
  /** The name of the folder; "" if it has no subfolders with pictures. */
  name: string
  layers: FolderLayer[]
  first: File
}

/** A file, and its path in the chosen folder: "Ducks/01_Background/sky.png". */
export interface PlacedFile {
  file: File
  path: string
}

const LAYERS_MAX = 12
const VARIANTS_MAX = 40
const BYTES_MAX = 400 * 1024
const NAME_MAX = 40
const PLAIN_WEIGHT = 10

const refuse = (message: string): never => {
  throw new Failure('invalid', message)
}

/** Changes a name to what the network accepts: at most 40 letters, digits, "_" and "-". */
const cleanName = (text: string): string =>
  text
    .replace(/[^A-Za-z0-9_-]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .slice(0, NAME_MAX)

/** "crown#1.png" → crown, weight 1 */
function variantOf(file: File, fileName: string): FolderVariant {
  const base = fileName.replace(/\.png$/i, '')
  const [, name = base, weight] = /^(.*)#(\d+)$/.exec(base) ?? []
  return { name: cleanName(name.trim()), weight: weight === undefined ? PLAIN_WEIGHT : Number(weight), file }
}

const folderOf = (parts: readonly string[]): string =>
  (parts.length > 2 ? parts.at(-2) : parts.length === 2 ? parts[0] : undefined) ?? 'Layer'

export const placed = (files: readonly File[]): PlacedFile[] =>
  files.map((file) => ({ file, path: file.webkitRelativePath || file.name }))

export function readLayerFolder(files: readonly PlacedFile[]): LayerFolder {
  const pictures = files
    .filter(({ path }) => /\.png$/i.test(path))
    .map(({ file, path }) => ({ file, parts: path.split('/') }))
  const [first] = pictures
  if (!first) return refuse('No PNG files in that folder.')

  const folders = new Map<string, FolderVariant[]>()
  for (const { file, parts } of pictures) {
    const folder = folderOf(parts)
    const variants = folders.get(folder) ?? []
    variants.push(variantOf(file, parts.at(-1) ?? ''))
    folders.set(folder, variants)
  }
  const inOrder = [...folders].sort(([a], [b]) => a.localeCompare(b, 'en', { numeric: true }))
  const layers = inOrder.map(([folder, variants]) => ({
    name: cleanName(folder.replace(/^\d+[_\s-]*/, '') || folder),
    variants,
  }))
  check(layers)
  return { name: pictures.find(({ parts }) => parts.length > 2)?.parts[0] ?? '', layers, first: first.file }
}

function check(layers: readonly FolderLayer[]): void {
  if (layers.length > LAYERS_MAX) refuse(`At most 12 layers (subfolders); this has ${groupDigits(layers.length)}.`)
  const names = new Set<string>()
  for (const { name, variants } of layers) {
    if (!name || names.has(name)) refuse('Each layer (subfolder) needs its own name.')
    names.add(name)
    if (variants.length > VARIANTS_MAX)
      refuse(`The layer ${name} has ${groupDigits(variants.length)} pictures; at most 40.`)
    const taken = new Set<string>()
    for (const variant of variants) {
      if (!variant.name || taken.has(variant.name))
        refuse(`Two pictures in ${name} have the same name (${variant.name || 'none'}).`)
      taken.add(variant.name)
      if (variant.file.size > BYTES_MAX) refuse(`${name}/${variant.file.name} is over 400 KB.`)
    }
  }
}

/** Folder names that say nothing about what is in them. */
const COMMON = /^(layers?|images?|art|assets|output|export|new folder|untitled|collection|test)$/i

export const suggestedName = (folder: string): string => (COMMON.test(folder) ? '' : folder.replace(/[_-]+/g, ' '))
