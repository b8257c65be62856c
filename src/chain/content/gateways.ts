// The public servers that hand out files on the chain. Their addresses are made anew for every question.
import { hosts } from '#common/hosts.ts'

/** The ordinals indexer serves files beside its API. */
const ofIndexer = () => `${hosts.ordinals.replace(/\/api$/, '')}/content`

/** Where inscriptions are served by outpoint or txid, first choice first: `<base>/<txid>_<vout>`. */
export const contentBases = (): string[] => hosts.content.map((host) => `${host}/content`)

/** The same servers for pictures: the one that indexes inscriptions has new ones first. */
export const pictureBases = (): string[] => [...new Set([ofIndexer(), ...contentBases()])]

/** Where any file on the chain may be found: after inscriptions, the first server of B-protocol files. */
export const fileBases = (): string[] => [...contentBases(), ...hosts.files.slice(0, 1)]

/** The address of an inscription's file at the indexer. */
export const contentUrl = (outpoint: string): string => `${ofIndexer()}/${outpoint}`

export const contentUrls = (outpoint: string): string[] => contentBases().map((base) => `${base}/${outpoint}`)
