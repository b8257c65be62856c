import { TextBox } from '#ui/controls/field.tsx'
import { Details } from '#ui/lists/details.tsx'
import { Notice } from '#ui/notice.tsx'
import type { FieldsProps, Way } from '../draft.ts'
import { yoursExportSummary } from '../outside-files.ts'
import { TextFileField } from '../text-file-field.tsx'

/** Adds a wallet from the keys that the Yours wallet exports. */
export const yours: Way = {
  title: 'Yours backup',
  icon: 'file',
  Fields: YoursFields,
  action: 'Bring it in, as is',
  isReady: ({ yours }) => yoursExportSummary(yours.text) !== null,
  nameExample: 'Yours',
  add: ({ yours, name }) => window.quenrix.wallet.addYours(yours.text, name || 'Yours'),
}

function YoursFields({ draft, change }: FieldsProps) {
  const { file, text } = draft.yours
  return (
    <>
      <TextFileField
        label="The file Yours exports"
        hint="In Yours: Settings → Export keys."
        onRead={(read) =>
          change({
            yours: { file: read?.name ?? null, text: read?.text ?? '' },
            ...(read && draft.name === '' && { name: 'Yours' }),
          })
        }
      />
      <Details>
        It downloads yours_wallet_keys.json: your phrase and the three keys Yours actually uses, each with its path.
        Quenrix takes it as is (pay, ordinals and identity), so Morvik and Hexrel know you as the same person.
      </Details>
      <TextBox
        label={file ? `Read ${file}.` : 'Or paste the file’s contents:'}
        mono
        rows={file ? 3 : 6}
        placeholder={'{\n  "mnemonic": "…",\n  "payPk": "…",\n  "ordPk": "…",\n  "identityPk": "…"\n}'}
        value={text}
        onChange={(text) => change({ yours: { file: null, text } })}
      />
      {text.trim() !== '' && <YoursSummary text={text} />}
    </>
  )
}

function YoursSummary({ text }: { text: string }) {
  const found = yoursExportSummary(text)
  if (!found) {
    return (
      <Notice tone="bad" title="That does not look like a Yours key export.">
        It should be JSON with payPk and ordPk. The encrypted master backup (a zip) is a different thing and cannot be
        read here.
      </Notice>
    )
  }
  const parts = [
    found.phrase ? 'Recovery phrase' : 'No phrase',
    'pay key',
    found.ord ? 'ordinals key' : 'no ordinals key',
    found.identity ? 'identity key' : 'identity derived from the keys',
  ]
  return (
    <Notice tone="good" title={parts.join(' · ')}>
      {`The identity key${found.identity ? ` (${found.identityPath})` : ''} becomes this wallet's identity. Your user numbers, names and anything else a site gave you are found on the deposit addresses derived from it.`}
    </Notice>
  )
}
