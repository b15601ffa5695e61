import type { DbOperationEvent } from '~common/bridge/bridge-records';
import { createOperationId } from '~common/identifiers';
import { desktopBridge } from '~/core/bridge/bridge-access';

export interface DatabaseOperationOptions {
  /** To cancel the operation by; one is made without it. */
  operationId?: string;
  onEvent?: (event: DbOperationEvent) => void;
}

/** Runs a long operation of the desktop database and reports its events until it has settled. */
export async function runDatabaseOperation<T>(
  { operationId = createOperationId(), onEvent }: DatabaseOperationOptions,
  run: (operationId: string) => Promise<T>,
): Promise<T> {
  const unsubscribe = desktopBridge()?.onDbOperationEvent((event) => {
    if (event.operationId === operationId) onEvent?.(event);
  });
  try {
    return await run(operationId);
  } finally {
    unsubscribe?.();
  }
}

/** Whether somebody called the work off, which is no failure. */
export function isAbortError(value: unknown): boolean {
  return value instanceof Error && value.name === 'AbortError';
}
