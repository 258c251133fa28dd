/**
 * The run failures already reported to analytics as a wall. Every mounted chat surface is handed the
 * same failure object, and only the first to see it reports it.
 */
export const reportedWalls = new WeakSet<object>();
