/** The most that the service puts on a page. */
const PAGE_SIZE = 100;

/** For a collection that has no route to one row of it: reads its pages until the row is found, or there are no more. */
export async function findRow<Row extends { id: string }>(
  id: string,
  readPage: (query: { limit: string; offset: string }) => Promise<Row[]>,
) {
  for (let offset = 0; ; offset += PAGE_SIZE) {
    const rows = await readPage({ limit: String(PAGE_SIZE), offset: String(offset) });
    const row = rows.find((each) => each.id === id);
    if (row || rows.length < PAGE_SIZE) return row;
  }
}
