// Where a Twetch phrase keeps its keys.

/** The key that signs for the account. */
export const TWETCH_ACCOUNT_PATH = 'm/0/0'
/** The key that usually holds the account's collectibles. */
export const TWETCH_NFT_PATH = 'm/0/1'

/** Paths at which an old phrase may hold an address that Twetch names, likeliest first. */
export const twetchPathsToSearch = (count = 20): string[] =>
  Array.from({ length: count }, (_, i) => [
    `m/0/${i}`,
    `m/1/${i}`,
    `m/44'/0'/0'/0/${i}`,
    `m/44'/0'/0'/1/${i}`,
    `m/44'/236'/0'/0/${i}`,
    `m/44'/236'/0'/1/${i}`,
    `m/0'/${i}`,
    `m/${i}`,
  ]).flat()
