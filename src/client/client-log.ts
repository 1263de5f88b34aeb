/**
 * Gives the client a place to log to; without a logger of its own it writes to the console and
 * discards debug lines.
 */
type LogLine = (fields: Record<string, unknown>, message: string) => void;

export interface DaemonClientLogger {
  debug: LogLine;
  info: LogLine;
  warn: LogLine;
  error: LogLine;
}

export const defaultLogger: DaemonClientLogger = {
  debug: () => {},
  info: (fields, message) => console.log(message, fields),
  warn: (fields, message) => console.warn(message, fields),
  error: (fields, message) => console.error(message, fields),
};
