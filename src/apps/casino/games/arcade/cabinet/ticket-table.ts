// What a score is worth in tickets.

/** The least score of each row and its tickets, rising. */
export type TicketTable = readonly (readonly [score: number, tickets: number])[]

/** The last row that the score reaches. */
export const rowOf = (table: TicketTable, score: number): number =>
  Math.max(
    0,
    table.findLastIndex(([least]) => score >= least),
  )

export const ticketsFor = (table: TicketTable, score: number): number => table[rowOf(table, score)]?.[1] ?? 0

/** As the cabinet's plate shows them; nothing lies above the `top` score. */
export const plateRows = (table: TicketTable, top?: number): readonly (readonly [string, string])[] =>
  table.map(([least, tickets]) => [least === top ? `${least}` : `${least}+`, `${tickets}`])
