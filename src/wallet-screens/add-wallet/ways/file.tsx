import { Field } from '#ui/controls/field.tsx'
import { Details } from '#ui/lists/details.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import type { Draft, FieldsProps, Way } from '../draft.ts'
import { type KeptFile, KeptFiles } from '../kept-files.tsx'
import { plainBackupCount, yoursExportSummary } from '../outside-files.ts'
import { TextFileField } from '../text-file-field.tsx'

/** Adds the wallets in a backup file, in a whole wallet file, or in a key export of the Yours wallet. */
export const file: Way = {
  title: 'Backup file',
  icon: 'file',
  Fields: FileFields,
  action: 'Bring them in',
  isReady: (draft) => draft.file !== null && (!isLocked(draft.file) || draft.filePassword !== ''),
  add: ({ file, filePassword }) => window.quenrix.wallet.addFromFile(file?.text ?? '', filePassword),
}

const isLocked = ({ text }: NonNullable<Draft['file']>): boolean =>
  plainBackupCount(text) === null && yoursExportSummary(text) === null

function FileFields({ draft, change }: FieldsProps) {
  const { file: chosen } = draft
  const taking = useAction(async ({ name, text }: KeptFile) => change({ file: { name, text: await text() } }))
  return (
    <>
      <TextFileField label="A Quenrix backup file" onRead={(read) => change({ file: read })} />
      <KeptFiles disabled={taking.busy} onFile={taking.run} />
      <ErrorLine text={taking.error} />
      <Notice tone={chosen ? 'good' : 'plain'}>
        {chosen
          ? readLine(chosen)
          : 'Only choose a file of your own. Anyone who sends you theirs can take everything that ever arrives in its wallets.'}
      </Notice>
      <Details>
        A file from Back up, plain or locked, or a whole wallet file. Every wallet in it comes in beside these, with its
        name; one already here is left as it is. The whole file of your own wallet also brings back its letters, sites,
        poll codes and small apps.
      </Details>
      {chosen && isLocked(chosen) && (
        <Field
          label="The password it was saved with"
          type="password"
          focused
          value={draft.filePassword}
          onChange={(filePassword) => change({ filePassword })}
        />
      )}
    </>
  )
}

function readLine({ name, text }: NonNullable<Draft['file']>): string {
  const count = plainBackupCount(text)
  if (count === null) return `Read ${name}.`
  return `Read ${name}: a backup file of ${count} ${count === 1 ? 'wallet' : 'wallets'}, not locked.`
}
