import { Fragment } from 'react'
import { shortPaymail } from '#common/texts/short-text.ts'

/**
 * An address like "sanna@home.example", or "1Kx9pQ…7fRa@home.example" for somebody without a name. If it is too long
 * for one line, the line breaks before the "@".
 */
export function PaymailText({ paymail }: { paymail: string }) {
  const short = shortPaymail(paymail)
  // The host comes after the last @. A stranger may have written several.
  const at = short.lastIndexOf('@')
  const name = at < 0 ? short : short.slice(0, at)
  return (
    <>
      {short === paymail ? name : <span style={{ whiteSpace: 'nowrap' }}>{name}</span>}
      {at >= 0 && (
        <>
          <wbr />
          {short.slice(at)}
        </>
      )}
    </>
  )
}

/** "to ann@home.example, bob@home.example" */
export const Paymails = ({ before, all }: { before: string; all: readonly string[] }) => (
  <>
    {before}
    {all.map((paymail, at) => (
      <Fragment key={paymail}>
        {at > 0 && ', '}
        <PaymailText paymail={paymail} />
      </Fragment>
    ))}
  </>
)
