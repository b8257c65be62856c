/*
 * Shows the library's latest news as a notice that can be closed. News may carry a piece, which
 * the page opens through onShow, or a transaction, which opens in an outside explorer. The news
 * itself belongs to the page.
 */
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { plainErrorText } from '#common/errors.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { Notice } from '#ui/notice.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import type { LibraryNews } from './data/news.ts'
import styles from './library.module.css'

interface NewsLineProps {
  news: LibraryNews | null
  onShow: (piece: string) => void
  onClear: () => void
}

/** How the last action went, with links to the result. */
export function NewsLine({ news, onShow, onClear }: NewsLineProps) {
  // No news draws nothing at all, so the page can always place this line.
  if (!news) return null
  // Only the text of bad news goes through plainErrorText. Texts in other tones are shown as they
  // were written.
  const { tone, text, piece, txid } = news
  return (
    <div className={styles.news}>
      <Notice tone={tone}>
        {tone === 'bad' ? plainErrorText(text) : text}
        {(piece || txid) && (
          <span className={styles.ways}>
            {piece && (
              <Button kind="quiet" onClick={() => onShow(piece)}>
                show it
              </Button>
            )}
            {txid && (
              <Button kind="quiet" onClick={() => openExternalUrl(explorerTxUrl(txid))}>
                see it on chain
              </Button>
            )}
          </span>
        )}
      </Notice>
      <IconButton label="Close" onClick={onClear}>
        <Icon name="close" size={16} />
      </IconButton>
    </div>
  )
}
