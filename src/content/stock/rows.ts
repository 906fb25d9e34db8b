/** Maps a table's values and keeps its keys; used to apply shared defaults to a family of rows. */
export const mapRows = <Id extends string, Row, Finished>(
  rows: Readonly<Record<Id, Row>>,
  finish: (row: Row, id: Id) => Finished,
): Record<Id, Finished> =>
  Object.fromEntries(
    (Object.entries(rows) as [Id, Row][]).map(([id, row]) => [id, finish(row, id)]),
  ) as Record<Id, Finished>;
