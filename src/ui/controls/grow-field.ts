/** Whether the browser itself makes a field as high as its text. */
const GROWS_BY_ITSELF = globalThis.CSS?.supports?.('field-sizing', 'content') ?? true

/** Makes a field as high as its text, where the browser doesn't do so itself. Call it after each change. */
export function growField(field: HTMLTextAreaElement | null): void {
  if (!field || GROWS_BY_ITSELF) return
  field.style.height = 'auto'
  field.style.height = `${field.scrollHeight}px`
}
