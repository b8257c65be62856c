/*
 * Answers an app's request for the wallet's history: it asks for permission first, then filters
 * the stored records by identity and label, and returns one page of them.
 */
import { pick } from '#common/json.ts'
import { type PageArgs, pageOf, textsIn } from '../page-args.ts'
import { type AppWalletState, isOfIdentity } from '../state.ts'

/** Lists what apps paid and brought in, newest first. Actions from an added wallet file come last. */
export async function listActions(app: AppWalletState, args: PageArgs, originator: string) {
  await app.permissions.require({
    originator,
    action: 'identity',
    reason: `${originator} wants to read your transaction history.`,
  })
  const wanted = textsIn(args, 'labels')
  const all = pick(args, 'labelQueryMode') === 'all'
  // Without labels, each record of the identity matches. For labels a and b, a record with only a
  // matches unless the mode is "all".
  const found = app.storage.actions.filter(isOfIdentity(app)).filter(({ labels }) => {
    const has = (label: string) => labels.includes(label)
    return wanted.length === 0 || (all ? wanted.every(has) : wanted.some(has))
  })
  // The total counts the matches before paging.
  return {
    totalActions: found.length,
    actions: pageOf(found, args).map(({ txid, satoshis, status, isOutgoing, description, labels }) => ({
      txid,
      satoshis,
      status,
      isOutgoing,
      description,
      labels,
      version: 1,
      lockTime: 0,
    })),
  }
}
