/** The file built into one plain script, as text: see scripts/script-text.ts. */
declare module '*?script' {
  const text: string
  export default text
}
