// Certificates about the user that pages bring, list, prove and take away.
import { Certificate, MasterCertificate } from '@bsv/sdk'
import { toBase64, utf8 } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { pick } from '#common/json.ts'
import type { AppCertificate } from '#common/types/app-wallet.ts'
import { cleanText } from '../clean-text.ts'
import { asRecord, needText, type PageArgs, pageOf, textIn, textsIn } from '../page-args.ts'
import type { AppWalletState } from '../state.ts'

/** How many characters one site's certificates may take up in the wallet file. Every save writes the whole file. */
const SITE_MAX = 1_000_000

const named = (type: string): string => `"${cleanText(type, 60)}"`

/** " that shop.example gave you", or "" for older certificates, which don't say which site brought them. */
const givenBy = ({ site }: AppCertificate): string => (site ? ` that ${site} gave you` : '')

const requireCertificate = (
  { permissions }: AppWalletState,
  originator: string,
  wants: string,
  type?: string,
): Promise<void> =>
  permissions.require({
    originator,
    action: 'certificate',
    reason: `${originator} wants to ${wants}.`,
    ...(type !== undefined && { certificateType: type }),
  })

export async function acquireCertificate(
  app: AppWalletState,
  args: PageArgs,
  originator: string,
): Promise<AppCertificate> {
  // Don't ask a certifier for a certificate: that would need a sign-in at its server.
  if (pick(args, 'acquisitionProtocol') === 'issuance')
    throw new Failure(
      'refused',
      'Quenrix does not ask certifiers for certificates. Get yours there, and hand it over with the acquisition protocol "direct".',
    )
  const type = needText(args, 'type')
  const certifier = needText(args, 'certifier')
  await requireCertificate(app, originator, `add a ${named(type)} certificate to your identity`, type)
  const { publicKey: subject } = await app.proto.getPublicKey({ identityKey: true })
  const keyring = textsByName(args, 'keyringForSubject')
  const revealer = textIn(args, 'keyringRevealer') ?? 'certifier'
  const certificate: AppCertificate = {
    type,
    subject,
    serialNumber: textIn(args, 'serialNumber') ?? toBase64(sha256(utf8(String(now())))),
    certifier,
    revocationOutpoint: textIn(args, 'revocationOutpoint') ?? '',
    fields: textsByName(args, 'fields'),
    signature: textIn(args, 'signature') ?? '',
  }
  // Refuse a false signature: other sites could believe that the certifier vouches for the user. A certificate without
  // any signature is kept.
  if (certificate.signature && !(await isSigned(certificate)))
    throw new Failure('refused', 'That certificate is not signed by its certifier, so it was not kept.')
  const kept = {
    ...certificate,
    site: originator,
    ...(Object.keys(keyring).length > 0 && { keyring }),
    ...(revealer !== 'certifier' && { revealer }),
  }
  const { certificates } = app.storage
  const own = certificates.filter(({ site }) => site === originator)
  if (JSON.stringify([...own, kept]).length > SITE_MAX)
    throw new Failure('refused', `${originator} would keep too much in your wallet with that certificate.`)
  // Remove an earlier copy of this certificate that has no keys. It would be found first, and nothing in it could be
  // shown.
  const isWithoutKeys = (one: AppCertificate) => !one.keyring && one.signature === kept.signature
  const others = kept.keyring && kept.signature ? certificates.filter((one) => !isWithoutKeys(one)) : certificates
  app.storage.certificates = [...others, kept]
  app.onChange()
  return certificate
}

const textsByName = (args: PageArgs, name: string): Record<string, string> =>
  Object.fromEntries(Object.entries(asRecord(pick(args, name))).map(([key, value]) => [key, String(value)]))

async function isSigned(certificate: AppCertificate): Promise<boolean> {
  const { type, serialNumber, subject, certifier, revocationOutpoint, fields, signature } = certificate
  const signed = new Certificate(type, serialNumber, subject, certifier, revocationOutpoint, fields, signature)
  return signed.verify().catch(() => false)
}

export async function listCertificates(app: AppWalletState, args: PageArgs, originator: string) {
  await requireCertificate(app, originator, 'see which certificates you hold')
  const certifiers = textsIn(args, 'certifiers')
  const types = textsIn(args, 'types')
  const among = (wanted: readonly string[], value: string) => wanted.length === 0 || wanted.includes(value)
  const { publicKey } = await app.proto.getPublicKey({ identityKey: true })
  const found = app.storage.certificates.filter(
    ({ certifier, type, subject }) => subject === publicKey && among(certifiers, certifier) && among(types, type),
  )
  return {
    totalCertificates: found.length,
    certificates: pageOf(found, args).map(({ revealer: _, site: __, ...certificate }) => ({
      ...certificate,
      keyring: {},
    })),
  }
}

/** Returns the keys to some fields of a certificate, sealed for the verifier who will read them. */
export async function proveCertificate(app: AppWalletState, args: PageArgs, originator: string) {
  const certificate = pick(args, 'certificate')
  const type = textIn(certificate, 'type') ?? ''
  const serialNumber = textIn(certificate, 'serialNumber') ?? ''
  // Name each field once: the same name a hundred times would push the next field out of the dialog.
  const fields = [...new Set(textsIn(args, 'fieldsToReveal'))]
  const verifier = needText(args, 'verifier')
  const { publicKey } = await app.proto.getPublicKey({ identityKey: true })
  const kept = app.storage.certificates.find(
    (one) => one.type === type && one.serialNumber === serialNumber && one.subject === publicKey,
  )
  const shows = `reveal ${cleanText(fields.join(', '), 200)} from a ${named(type)} certificate`
  // A certificate may say who the user is. So a site that was let in for something else must ask before it reads one
  // that another site brought.
  if (kept && kept.site !== originator)
    await app.permissions.require({
      originator,
      action: 'others',
      certificateType: type,
      fields,
      ...(kept.site && { keptBy: kept.site }),
      reason: `${originator} wants to ${shows}${givenBy(kept)}.`,
    })
  else await requireCertificate(app, originator, shows, type)
  if (!kept) throw new Failure('not-found', 'This wallet holds no such certificate.')
  const { keyring } = kept
  if (!keyring || !fields.every((field) => Object.hasOwn(keyring, field)))
    throw new Failure(
      'refused',
      'This certificate was kept without the keys to what it says, so nothing in it can be shown. Add it again.',
    )
  const keyringForVerifier = await MasterCertificate.createKeyringForVerifier(
    app.proto,
    kept.revealer ?? kept.certifier,
    verifier,
    kept.fields,
    fields,
    keyring,
    serialNumber,
  )
  return { keyringForVerifier }
}

export async function relinquishCertificate(app: AppWalletState, args: PageArgs, originator: string) {
  const type = needText(args, 'type')
  const serialNumber = needText(args, 'serialNumber')
  const { publicKey } = await app.proto.getPublicKey({ identityKey: true })
  const isMeant = (kept: AppCertificate) =>
    kept.type === type && kept.serialNumber === serialNumber && kept.subject === publicKey
  const others = app.storage.certificates.find((kept) => isMeant(kept) && kept.site !== originator)
  // Another site may have brought this certificate, so ask even if the asking site is connected. The entry may hold the
  // only keys to what the certificate says.
  if (others)
    await app.permissions.require({
      originator,
      action: 'certificate',
      // One yes covers one certificate, even if the site wants to delete several of the same type at once.
      certificateType: `${type} ${serialNumber}`,
      always: true,
      reason: `${originator} wants to delete the ${named(type)} certificate${givenBy(others)}.`,
    })
  else await requireCertificate(app, originator, 'delete a certificate', type)
  app.storage.certificates = app.storage.certificates.filter((kept) => !isMeant(kept))
  app.onChange()
  return { relinquished: true }
}
