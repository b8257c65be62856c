/** An address like "sanna@home.example": too long for a line it breaks before its host, not within a word. */
export function PaymailText({ paymail }: { paymail: string }) {
  const [name, host] = paymail.split('@')
  return (
    <>
      {name}
      <wbr />@{host}
    </>
  )
}
