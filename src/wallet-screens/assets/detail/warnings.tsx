import { Notice } from '#ui/notice.tsx'
import type { AssetItem } from '../items/item.ts'

const WHOLE_WARNING = /^(.*: )?⚠ /

/**
 * Warns if a piece is not the name or the user number that it claims to be. If it is a real user number, says to keep
 * it.
 */
export function Warnings({ item }: { item: AssetItem }) {
  const { name, stale, notReal, claimedNumber, realNumber, realHolder } = item
  const holder = realHolder ? `, held at ${realHolder.slice(0, 6)}…${realHolder.slice(-4)}` : ''
  return (
    <>
      {stale && (
        <Notice tone="bad">
          This is not the live {name.replace(WHOLE_WARNING, '')}. The name lives on another inscription. This one is
          only a picture now; burn it in burn mode.
        </Notice>
      )}
      {notReal && (
        <Notice tone="bad">
          This is not the real #{claimedNumber}.{' '}
          {notReal === 'old'
            ? 'It is an old coin design, and the network stopped reading those.'
            : `Another coin is #${claimedNumber} on the network${holder}.`}{' '}
          Nothing treats this one as #{claimedNumber}, so it is safe to burn.
        </Notice>
      )}
      {realNumber !== undefined && (
        <Notice tone="good">
          This is the real #{realNumber}. Keep it: it is the number itself, and it can never be burned from here.
        </Notice>
      )}
    </>
  )
}
