// What a piece says about itself.
import type { Attribute, Piece } from '#common/types/wallet.ts'

/** What groups a piece with others: the id of its collection, or else that collection's name, or else nothing. */
export const collectionKey = ({ collectionId, collectionName }: Piece): string => collectionId || collectionName || ''

const OWN_APPS = new Set(['morvik', 'quenrix', 'varnok'])

/** Whether the piece names a protocol (`p`) or one of the network's own apps. */
export const isAppPiece = ({ map }: Piece): boolean => Boolean(map?.p) || OWN_APPS.has(map?.app ?? '')

/** The colour among the traits, or null. */
export const colourOf = ({ attributes }: { attributes: readonly Attribute[] }): string | null =>
  attributes.find(({ name }) => /^colou?r$/i.test(name))?.value ?? null
