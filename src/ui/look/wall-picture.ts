// The user's own wallpaper picture: one JPEG in the browser's store. Its stamp is the time at which it was stored.
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { answerOf, inDatabase } from '#common/storage/indexed-db.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'

const STAMP_KEY = 'quenrix.look.picture'
const PICTURES = ['quenrix-look', 'pictures'] as const
const PICTURE = 'wall'
const MOST_BYTES = 40 * 1024 * 1024

/** Returns null if the browser's store does not work, or is full. */
const inStore = <Value>(mode: IDBTransactionMode, ask: (store: IDBObjectStore) => IDBRequest<Value>) =>
  inDatabase(PICTURES, mode, (store) => answerOf(ask(store))).catch(() => null)

const readPicture = async (): Promise<Blob | null> => {
  const kept = await inStore<unknown>('readonly', (store) => store.get(PICTURE))
  return kept instanceof Blob ? kept : null
}

/** When the kept picture was stored; 0 when there is none. */
export const wallPictureStamp = (): number => Number(readStored(STAMP_KEY)) || 0

const addresses = new Map<number, string>()

/**
 * The picture's address if the picture was read before. If this is null, `wallPictureUrl` has to read the picture
 * first.
 */
export const knownWallPicture = (stamp: number): string | null => addresses.get(stamp) ?? null

/** An address for the kept picture, or null when there is none. */
export async function wallPictureUrl(stamp = wallPictureStamp()): Promise<string | null> {
  const known = knownWallPicture(stamp)
  if (known) return known
  const picture = await readPicture()
  if (!picture) return null
  const url = URL.createObjectURL(picture)
  addresses.set(stamp, url)
  return url
}

/**
 * Stores a picture file as the wallpaper, and returns its stamp. If a side is longer than `longest` pixels, the picture
 * is made smaller.
 */
export async function saveWallPicture(file: File, longest = 2560): Promise<number> {
  if (!file.type.startsWith('image/')) throw new Failure('invalid', 'That is not a picture.')
  if (file.size > MOST_BYTES) throw new Failure('invalid', 'That picture is over 40 MB. Pick a smaller one.')
  const jpeg = await drawnAnew(file, longest)
  const kept = await inStore('readwrite', (store) => store.put(jpeg, PICTURE))
  if (kept === null)
    throw new Failure('busy', 'This machine would not keep the picture (its storage is full or turned off).')
  const stamp = now()
  writeStored(STAMP_KEY, String(stamp))
  return stamp
}

async function drawnAnew(file: File, longest: number): Promise<Blob> {
  const picture = await createImageBitmap(file).catch(() => {
    throw new Failure('invalid', 'That picture cannot be read here. A JPEG, PNG, WebP or GIF works.')
  })
  const scale = Math.min(1, longest / Math.max(picture.width, picture.height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.round(picture.width * scale))
  canvas.height = Math.max(1, Math.round(picture.height * scale))
  const pen = canvas.getContext('2d')
  if (!pen) throw new Failure('busy', 'This machine could not draw the picture.')
  // A JPEG can't be transparent, so clear parts become black.
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()
  const jpeg = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.86))
  if (!jpeg) throw new Failure('busy', 'This machine could not keep the picture.')
  return jpeg
}
