/** A word that may be in a recovery phrase. These four never are, but few sentences do without them. */
const WORD = String.raw`(?!(?:and|for|the|with)\b)[a-z]{3,8}`

/**
 * Finds recovery phrases: twelve or more words in a row that are as long as theirs, even if they are numbered. In a
 * sentence, one of twelve words is nearly always shorter, longer, or one of the four above.
 */
export const RECOVERY_WORDS = new RegExp(String.raw`\b(?:${WORD}[\s,]+(?:\d+[.):]?\s*)?){11,}${WORD}\b`, 'gi')
