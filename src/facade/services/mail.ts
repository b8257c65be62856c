// The `mail` group: signed letters between people. Each export is a member.
import { VykMail } from '#chains/mail/vyk-mail.ts'
import { hosts } from '#common/hosts.ts'
import type { MailRequest, ReceivedMail } from '#common/types/facade-services.ts'
import { identityWallet } from '../identity-wallet.ts'

const box = (reader = hosts.reader): VykMail => new VykMail(identityWallet(), reader)

export const send = async ({ reader, ...letter }: MailRequest) => box(reader).send(letter)

/** Newest first. */
export const list = async (reader?: string): Promise<ReceivedMail[]> => box(reader).list()

/** Takes mails out of the box. */
export const ack = async (ids: string[]): Promise<void> => box().ack(ids)
