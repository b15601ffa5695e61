/* eslint-disable no-console -- the one place that writes to the console */
import { redactForLog } from '~common/text/redaction';
import { APP_ENVIRONMENT } from '~/core/environment';

export interface Logger {
  debug(...values: unknown[]): void;
  info(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
}

/** Writes lines behind "[name]", without secrets. Debug and info lines exist in development builds only. */
export function createLogger(name: string): Logger {
  const write = (method: keyof Logger, values: unknown[]): void => {
    console[method](`[${name}]`, ...values.map((value) => redactForLog(value)));
  };
  // A production build drops these before anything is redacted: that takes long for a whole catalogue.
  const writeInDevelopment = (method: keyof Logger, values: unknown[]): void => {
    if (!APP_ENVIRONMENT.production) write(method, values);
  };
  return {
    debug: (...values) => writeInDevelopment('debug', values),
    info: (...values) => writeInDevelopment('info', values),
    warn: (...values) => write('warn', values),
    error: (...values) => write('error', values),
  };
}

/** The debug lines of a logger, as a function. */
export function createDebugLogger(name: string): (...values: unknown[]) => void {
  return createLogger(name).debug;
}
