// What a score is worth in tickets.

/** The lowest score of each row and its tickets, in ascending order. */
export type TicketTable = readonly (readonly [score: number, tickets: number])[]

/** The index of the highest row that the score reaches. */
export const rowOf = (table: TicketTable, score: number): number =>
  Math.max(
    0,
    table.findLastIndex(([least]) => score >= least),
  )

export const ticketsFor = (table: TicketTable, score: number): number => table[rowOf(table, score)]?.[1] ?? 0

/**
 * Returns the rows as the cabinet's plate shows them, such as "90+". The `top` score has no plus, because nobody can
 * score more.
 */
export const plateRows = (table: TicketTable, top?: number): readonly (readonly [string, string])[] =>
  table.map(([least, tickets]) => [least === top ? `${least}` : `${least}+`, `${tickets}`])
