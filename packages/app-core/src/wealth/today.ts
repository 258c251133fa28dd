/** The day in UTC, for an answer that carries no `today` of its own. */
export const utcToday = (): string => new Date().toISOString().slice(0, 10);
