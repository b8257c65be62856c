/**
 * Keeps dialogs in hidden windows from blocking the page. A modal dialog takes all keys and presses, even if the user
 * can't see it. So it stops being modal while its window is hidden. Calls `onAside` each time that this happens to a
 * dialog.
 */
export function keepModalsInSight(root: HTMLElement, onAside: () => void): () => void {
  const aside = new WeakSet<HTMLDialogElement>()
  const settle = () => {
    for (const dialog of root.querySelectorAll<HTMLDialogElement>('dialog[open]')) {
      const isInSight = dialog.closest('[hidden], [inert]') === null
      if (isInSight ? !aside.delete(dialog) : !dialog.matches(':modal')) continue
      // The `close` event comes after the dialog is open again, so `Modal` does not take the dialog for closed.
      dialog.close()
      if (isInSight) {
        dialog.showModal()
      } else {
        aside.add(dialog)
        dialog.show()
        onAside()
      }
    }
  }
  const observer = new MutationObserver(settle)
  observer.observe(root, { subtree: true, childList: true, attributeFilter: ['open', 'hidden', 'inert'] })
  return () => observer.disconnect()
}
