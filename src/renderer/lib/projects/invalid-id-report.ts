/** Tells the console of ids that were left out, each once however often it comes back. */
export function createInvalidIdReport(consequence: string) {
  const reported = new Set<string>();
  return (ids: readonly string[]) => {
    const fresh = [...new Set(ids)].filter((id) => !reported.has(id));
    if (fresh.length === 0) return;
    for (const id of fresh) reported.add(id);
    const named = fresh.map((id) => JSON.stringify(id)).join(', ');
    console.error(
      `Project ids ${named} cannot key this device's local data (a workspace id must be 9 to 64 alphanumeric characters); ${consequence}`,
    );
  };
}
