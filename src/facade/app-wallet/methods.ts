// What web pages may call. Only these names ever reach the wallet.

/** The version that the wallet tells web pages. */
export const VERSION = 'quenrix-1.0.0'

/**
 * `as const` keeps each name as a literal type, which is what lets `AppMethod` below be a union of
 * exact names. Without it the type would widen to `string`, and a misspelt name would pass the
 * type check.
 */
export const BRC100_METHODS = [
  'createAction',
  'signAction',
  'abortAction',
  'listActions',
  'internalizeAction',
  'listOutputs',
  'relinquishOutput',
  'getPublicKey',
  'revealCounterpartyKeyLinkage',
  'revealSpecificKeyLinkage',
  'encrypt',
  'decrypt',
  'createHmac',
  'verifyHmac',
  'createSignature',
  'verifySignature',
  'acquireCertificate',
  'listCertificates',
  'proveCertificate',
  'relinquishCertificate',
  'discoverByIdentityKey',
  'discoverByAttributes',
  'isAuthenticated',
  'waitForAuthentication',
  'getHeight',
  'getHeaderForHeight',
  'getNetwork',
  'getVersion',
] as const

const QUENRIX_METHODS = [
  'signTwetchRequest',
  'getTwetchUserId',
  'resyncTwetch',
  'getTwetchLink',
  'evmAddress',
  'solanaAddress',
] as const

/**
 * The spread keeps the literal types of both tuples, so a name added to either list is at once
 * accepted by `isAppMethod` and part of `AppMethod`.
 */
export const APP_METHODS = [...BRC100_METHODS, ...QUENRIX_METHODS] as const
export type AppMethod = (typeof APP_METHODS)[number]

/**
 * Compares values without converting them, so `undefined` or an object gives false, and so does
 * "toString", since no property is looked up.
 */
export const isAppMethod = (name: unknown): name is AppMethod => (APP_METHODS as readonly unknown[]).includes(name)

/**
 * "getNetwork", "encrypt" and "decrypt" are also in `BRC100_METHODS`, so a name alone does not
 * tell which interface a page means.
 */
export const YOURS_METHODS = [
  'connect',
  'disconnect',
  'isConnected',
  'getPubKeys',
  'getAddresses',
  'getNetwork',
  'getSocialProfile',
  'getBalance',
  'getOrdinals',
  'getBsv20s',
  'getExchangeRate',
  'getPaymentUtxos',
  'sendBsv',
  'transferOrdinal',
  'inscribe',
  'signMessage',
  'broadcast',
  'encrypt',
  'decrypt',
  'generateTaggedKeys',
  'getTaggedKeys',
  'getSignatures',
  'purchaseOrdinal',
  'purchaseBsv20',
  'lockBsv',
  'sendBsv20',
  'sendMNEE',
  'getMNEEBalance',
] as const
export type YoursMethod = (typeof YOURS_METHODS)[number]

export const isYoursMethod = (name: unknown): name is YoursMethod =>
  (YOURS_METHODS as readonly unknown[]).includes(name)
