/*
 * Writes to the console, passing each part through redactForLog first.
 */
import { redactForLog } from '../common/text/redaction.ts';

/** The host's log lines, without secrets. */
export const hostLog = {
  info(line: string): void {
    console.log(redactForLog(line));
  },
  error(line: string, error?: unknown): void {
    // Without an error, nothing is printed after the line, not even "undefined".
    console.error(...[line, error].filter((part) => part !== undefined).map((part) => redactForLog(part)));
  },
};
