// Draws the card of a name. Whoever holds the card's satoshi owns the name.
const ENTITIES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' }
const escaped = (text: string) => text.replace(/[&<>]/g, (sign) => ENTITIES[sign] ?? sign)

const TARGET_LENGTH = 52

/** The card as SVG; `target` is where the name leads, if anywhere. */
export const nameCardSvg = (name: string, target = ''): string =>
  [
    '<svg xmlns="http://www.w3.org/2000/svg" width="480" height="300" viewBox="0 0 480 300">',
    '<rect width="480" height="300" rx="18" fill="#1a1530"/>',
    '<rect x="10" y="10" width="460" height="280" rx="14" fill="none" stroke="#8b7bd8" stroke-width="1.5"/>',
    '<text x="30" y="52" font-family="monospace" font-size="13" letter-spacing="3" fill="#8b7bd8">QUENRIX NETWORK</text>',
    `<text x="30" y="120" font-family="sans-serif" font-size="40" font-weight="700" fill="#f0ede4">${escaped(name)}</text>`,
    `<text x="30" y="152" font-family="monospace" font-size="12" fill="#b0a890">${escaped(target.slice(0, TARGET_LENGTH) || 'unpointed')}</text>`,
    '<text x="30" y="262" font-family="monospace" font-size="11" fill="#6f6a5c">A NAME ON CHAIN · HOLDER OF THIS SATOSHI OWNS IT</text>',
    '</svg>',
  ].join('')
