/**
 * A table that packages add rows to while the program runs. The rows that ship with the program are always
 * there; any other id may have a row or none. The table inherits nothing, so that an id from outside finds a
 * row or nothing, whatever it is called.
 */
export type OpenTable<Rows extends object, Row> = Rows & Record<string, Row | undefined>;

/** An alias answers with the row that took its place: it is found, but never listed. */
export function openTable<Rows extends object, Row>(
  rows: Rows,
  aliases: Readonly<Record<string, keyof Rows>> = {},
): OpenTable<Rows, Row> {
  const table = Object.assign(Object.create(null) as OpenTable<Rows, Row>, rows);
  for (const [alias, id] of Object.entries(aliases)) {
    Object.defineProperty(table, alias, { get: () => table[id] });
  }
  return table;
}
