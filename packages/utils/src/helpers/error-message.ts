/** An error's own message; anything else that was thrown, as text. */
export const errorMessage = (error: unknown) => (error instanceof Error ? error.message : String(error));

export const toError = (error: unknown) => (error instanceof Error ? error : new Error(String(error)));
