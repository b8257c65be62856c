/** Safari, and Firefox until lately, leave a field at the height that it began with. */
const GROWS_BY_ITSELF = globalThis.CSS?.supports?.('field-sizing', 'content') ?? true

/** Makes a field as high as its text, where `field-sizing` does not: call it after each change. */
export function growField(field: HTMLTextAreaElement | null): void {
  if (!field || GROWS_BY_ITSELF) return
  field.style.height = 'auto'
  field.style.height = `${field.scrollHeight}px`
}
