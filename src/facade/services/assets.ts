// The `assets` group: pictures, films and models from the chain and the web, ready to be shown. Each export is a
// member.
import { bytesUpTo, leaveBody } from '#chain/content/body.ts'
import { checkModel as check, packModel } from '#chain/content/models.ts'
import { resolveContent } from '#chain/content/resolve.ts'
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { longBase64 } from '#common/long-texts.ts'
import { request } from '#common/request.ts'
import type { ModelCheck, ResolvedContent } from '#common/types/facade-services.ts'
import { isWebAddress } from './web-address.ts'

const PICTURE_MS = 30_000
/** The largest file, in bytes, that is turned into one text. More would be too much for a phone. */
const PICTURE_MAX = 48 * 1024 * 1024

export const resolveImage = async (reference: string): Promise<ResolvedContent> => resolveContent(reference)

export const checkModel = async (url: string): Promise<ModelCheck> => check(url)

export async function modelData(url: string): Promise<string> {
  if (!isWebAddress(url)) throw new Failure('invalid', 'Only web content can be loaded.')
  return packModel(url)
}

export async function imageData(url: string): Promise<string> {
  if (!isWebAddress(url)) throw new Failure('invalid', 'Only web images can be loaded.')
  const answer = await request(url, { signal: deadline(PICTURE_MS) })
  if (!answer.ok) {
    await leaveBody(answer)
    throw new Failure('not-found', `That image could not be fetched (${answer.status}).`)
  }
  const bytes = await bytesUpTo(answer, PICTURE_MAX).catch(() => null)
  if (!bytes) throw new Failure('refused', 'That image could not be read.')
  const type = answer.headers.get('content-type') || 'application/octet-stream'
  return `data:${type.replaceAll(' ', '')};base64,${await longBase64(bytes)}`
}
