// The console, not the host's log: this is the one path that must not need anything else to work.

export function logReportingFailure(message: string, error: unknown) {
  console.error(message, error);
}

export function logReportingGap(message: string) {
  console.warn(message);
}
