// The public servers that hand out files on the chain. Their addresses are put together at each call, because `hosts`
// may change.
import { hosts } from '#common/hosts.ts'

/** The ordinals indexer serves files next to its API. */
const ofIndexer = () => `${hosts.ordinals.replace(/\/api$/, '')}/content`

/** Where inscriptions are served by outpoint or txid, first choice first: `<base>/<txid>_<vout>`. */
export const contentBases = (): string[] => hosts.content.map((host) => `${host}/content`)

/** Where pictures are served. The indexer comes first, because it has new inscriptions sooner. */
export const pictureBases = (): string[] => [...new Set([ofIndexer(), ...contentBases()])]

/**
 * Where any file on the chain may be found: at the servers of inscriptions, then at the first server of B-protocol
 * files.
 */
export const fileBases = (): string[] => [...contentBases(), ...hosts.files.slice(0, 1)]

/** The address of an inscription's file at the indexer. */
export const contentUrl = (outpoint: string): string => `${ofIndexer()}/${outpoint}`

export const contentUrls = (outpoint: string): string[] => contentBases().map((base) => `${base}/${outpoint}`)
