import { picUrl } from '#people/pictures/references.ts'

/** Where a picture on chain is read. An address of a stranger's choosing would hear of everybody who passes: it is none. */
export const chainPictureUrl = (reference: string | null | undefined): string | null =>
  reference && !/^https?:/i.test(reference) ? picUrl(reference) : null
