interface Named {
  id: string;
  name: string;
}

/**
 * The name by which one of `all` can be told from the others. Two banks often have an account of the same
 * name, and `place`, the bank, then stands beside it.
 */
export const distinctName = (
  { id, name }: { id?: string; name: string },
  place: string | null | undefined,
  all: readonly Named[],
) => (place && all.some((other) => other.id !== id && other.name === name) ? `${name} · ${place}` : name);
