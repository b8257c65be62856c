// The maker's own wallet on the local network: it takes what records and tips bring.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'

/** Public, like all keys here: its coins are worth nothing. */
export const HOUSE_KEY = sha256(utf8('the house of the local network'))
export const HOUSE_ADDRESS = addressOf(publicKeyOf(HOUSE_KEY))

/** Gifts that help to pay for everybody's records wait here until a founder collects them. */
export const GIFT_KEY = sha256(utf8('gifts to the house of the local network'))
export const GIFT_ADDRESS = addressOf(publicKeyOf(GIFT_KEY))
