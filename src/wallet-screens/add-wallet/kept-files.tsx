import { dateFormat } from '#common/texts/date-format.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './add-wallet.module.css'

const date = dateFormat({ day: 'numeric', month: 'short', year: 'numeric', hour: 'numeric', minute: '2-digit' })

/** A wallet file that was kept on this device. It is read in the same way as a file that the user chose. */
export type KeptFile = Pick<File, 'name' | 'text'>

interface KeptFilesProps {
  disabled: boolean
  onFile: (file: KeptFile) => void
}

/** Lists the wallet files that were replaced or put away on this device. Shows nothing if there are none. */
export function KeptFiles({ disabled, onFile }: KeptFilesProps) {
  const { data: times = [], error } = useRead('kept wallet files', () => window.quenrix.vault.keptFiles())
  if (error) return <ErrorLine text={error} />
  if (times.length === 0) return null
  return (
    <fieldset className={styles.kept} disabled={disabled}>
      <legend>Wallets kept on this device since</legend>
      {times.map((time) => (
        <Pill
          key={time}
          onClick={() =>
            onFile({
              name: `the wallet kept since ${date.format(time)}`,
              text: () => window.quenrix.vault.readKeptFile(time),
            })
          }
        >
          {date.format(time)}
        </Pill>
      ))}
    </fieldset>
  )
}
