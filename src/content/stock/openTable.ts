/**
 * A table that packages add rows to while the program runs. The rows that ship with the program are always
 * there; any other id may have a row or none. It inherits nothing, so that an id from outside finds a row or
 * nothing, whatever it is called.
 */
export type OpenTable<StockId extends string, Row> = Record<StockId, Row> & Record<string, Row | undefined>;

export function openTable<StockId extends string, Row>(
  rows: Readonly<Record<StockId, Row>>,
): OpenTable<StockId, Row> {
  return Object.assign(Object.create(null) as OpenTable<StockId, Row>, rows);
}
