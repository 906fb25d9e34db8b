/** The same table with every row finished, for what the rows of one family share. */
export const eachRow = <Id extends string, Row, Finished>(
  rows: Readonly<Record<Id, Row>>,
  finish: (row: Row, id: Id) => Finished,
): Record<Id, Finished> =>
  Object.fromEntries(
    (Object.entries(rows) as [Id, Row][]).map(([id, row]) => [id, finish(row, id)]),
  ) as Record<Id, Finished>;
