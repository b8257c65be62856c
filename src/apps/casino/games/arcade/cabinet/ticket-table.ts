// What a score is worth in tickets.

/** The lowest score of each row and its tickets, in ascending order. */
export type TicketTable = readonly (readonly [score: number, tickets: number])[]

/** The last row that the score reaches. */
export const rowOf = (table: TicketTable, score: number): number =>
  Math.max(
    0,
    table.findLastIndex(([least]) => score >= least),
  )

export const ticketsFor = (table: TicketTable, score: number): number => table[rowOf(table, score)]?.[1] ?? 0

/** The rows as the cabinet's plate shows them: "90+", but without the plus for the `top` score, which is the highest. */
export const plateRows = (table: TicketTable, top?: number): readonly (readonly [string, string])[] =>
  table.map(([least, tickets]) => [least === top ? `${least}` : `${least}+`, `${tickets}`])
