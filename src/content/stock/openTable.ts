/**
 * A table that packages extend at runtime. Stock rows always exist; other ids may not. It has a null prototype, so any
 * untrusted id is a safe key.
 */
export type OpenTable<Rows extends object, Row> = Rows & Record<string, Row | undefined>;

/** Aliases are non-enumerable getters for the rows that replaced them. */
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
