/** What a page or another thread learns of a failure. */
export interface PlainError {
  name: string;
  message: string;
  /** Of an HTTP error. */
  status?: number;
  code?: string;
  host?: string;
}

export function toPlainError(error: unknown): PlainError {
  if (!(error instanceof Error)) return { name: 'Error', message: String(error) };
  const { name, message, status, code, host } = error as Error & Record<keyof PlainError, unknown>;
  return {
    name: String(name),
    message: String(message),
    ...(typeof status === 'number' && { status }),
    ...(typeof code === 'string' && { code }),
    ...(typeof host === 'string' && { host }),
  };
}

export function fromPlainError(plain: PlainError): Error & PlainError {
  return Object.assign(new Error(plain.message), plain);
}

/** How every cancelled operation ends. */
export function abortError(): Error {
  return fromPlainError({ name: 'AbortError', message: 'The operation was cancelled' });
}
