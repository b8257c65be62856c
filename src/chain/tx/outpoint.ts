// Names of outputs: the txid and the output's number, joined by "_"; some services write a dot.
export const isOutpoint = (text: unknown): text is string =>
  typeof text === 'string' && /^[0-9a-f]{64}[_.]\d+$/i.test(text)

/** "<txid>.<number>" → "<txid>_<number>" */
export const normaliseOutpoint = (outpoint: string): string => outpoint.trim().replace('.', '_')

export function splitOutpoint(outpoint: string): { txid: string; vout: number } {
  const [txid = '', vout = ''] = normaliseOutpoint(outpoint).split('_')
  return { txid: txid.toLowerCase(), vout: Number(vout) }
}
