import { marketPictureUrl } from '#people/pictures/references.ts'
import { useFileUrl } from '#pieces/media/use-file-url.ts'
import { FileButton } from '#ui/controls/file-button.tsx'
import { Icon } from '#ui/icon.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import styles from './selling.module.css'

const NAME_SHOWN = 18

interface PicturePickerProps {
  /** The text on the button until a file is picked, such as "picture". */
  label: string
  file: File | null
  /** The reference of the current picture, which stays if no other is picked. */
  before?: string
  disabled: boolean
  onFile: (file: File) => void
}

/** Chooses one picture, and shows it. */
export function PicturePicker({ label, file, before, disabled, onFile }: PicturePickerProps) {
  const src = useFileUrl(file) ?? marketPictureUrl(before)
  return (
    <FileButton accept="image/*" disabled={disabled} className={styles.file} onFile={onFile}>
      {src ? <StrangersPicture src={src} alt="" /> : <Icon name="picture" size={22} />}
      {file ? file.name.slice(0, NAME_SHOWN) : label}
    </FileButton>
  )
}
