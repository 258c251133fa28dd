/** The body of a refused wealth call. */
export interface WealthRefusal {
  /** The refusal's code, written as a message key. */
  error: string;
  /** The service's own sentence. It wins over the code's text, and is shown as text only. */
  message?: string;
  details?: {
    reason?: string;
    creditsNeeded?: string | number;
    redirectUrl?: string;
    /** ISO 8601. */
    retryAt?: string;
    [fact: string]: unknown;
  };
}
