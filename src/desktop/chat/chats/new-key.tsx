import { Button, Buttons } from '#ui/controls/button.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'

interface NewKeyProps {
  /** "group", "server" */
  kind: string
  /** Called with whether the user wants to use the new key from now on. */
  onSettle: (isWanted: boolean) => Promise<void>
}

/** Asks whether to use a new key that comes from a stranger, for a room that already has a key. */
export function NewKey({ kind, onSettle }: NewKeyProps) {
  const { run, busy, error } = useAction(onSettle)
  return (
    <>
      <Notice tone="warn" title={`A new key came for this ${kind}.`}>
        It does not come from anyone you know here. Whoever made it can read what is written with it, so ask the others
        first.
      </Notice>
      <ErrorLine text={error} />
      <Buttons>
        <Button busy={busy} onClick={() => void run(false)}>
          Don't use it
        </Button>
        <Button busy={busy} onClick={() => void run(true)}>
          Use it
        </Button>
      </Buttons>
    </>
  )
}
