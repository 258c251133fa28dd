export type ReportingLogger = (message: string, error?: unknown) => void;

let reportingLogger: ReportingLogger | undefined;

/** A process has one place for its logs. Without a logger, that is the console. */
export function setReportingLogger(logger: ReportingLogger | undefined) {
  reportingLogger = logger;
}

/** Says that reporting is inactive. Never throws. */
export function logReportingGap(message: string) {
  try {
    (reportingLogger ?? console.warn)(message);
  } catch {
    console.warn(message);
  }
}
