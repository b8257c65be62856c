/**
 * Finds recovery phrases: twelve or more words in a row that are as long as theirs, even if they are numbered. In a
 * sentence, one of twelve words is nearly always shorter or longer.
 */
export const RECOVERY_WORDS = /\b(?:[a-z]{3,8}[\s,]+(?:\d+[.):]?\s*)?){11,}[a-z]{3,8}\b/gi
