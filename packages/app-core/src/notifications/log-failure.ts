/** A `catch` handler for work in the background, of whose failure nobody needs to be told. */
export const logFailure = (action: string) => (error: unknown) =>
  console.error(`[notifications] Failed to ${action}:`, error);
