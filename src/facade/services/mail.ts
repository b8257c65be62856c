// The `mail` group: signed letters between people. Each export is a member.
import { VykMail } from '#chains/mail/vyk-mail.ts'
import { hosts } from '#common/hosts.ts'
import { storedOnDisk } from '#common/storage/on-disk.ts'
import type { MailRequest, ReceivedMail } from '#common/types/facade-services.ts'
import { identityWallet } from '../identity-wallet.ts'

const box = (reader = hosts.reader): VykMail => new VykMail(identityWallet(), reader)

export const send = async ({ reader, ...letter }: MailRequest) => box(reader).send(letter)

/** Newest first. */
export const list = async (reader?: string): Promise<ReceivedMail[]> => box(reader).list()

/** Removes letters from the box, once those that the app keeps are on the disk. */
export async function ack(ids: string[]): Promise<void> {
  const isWritten = await storedOnDisk().then(
    () => true,
    () => false,
  )
  // If they could not be written to the disk, the letters stay in the box.
  if (isWritten) await box().ack(ids)
}
