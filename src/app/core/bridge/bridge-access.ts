import type { OpResult } from '~common/bridge/bridge-records';
import type { DesktopBridge, DesktopOperations, OperationName } from '~common/bridge/desktop-bridge';

/** The bridge to the desktop host, read anew at each call; absent in the web version and in workers. */
export function desktopBridge(): DesktopBridge | undefined {
  if (typeof window === 'undefined') return undefined;
  return (window as { tivoxDesktop?: DesktopBridge }).tivoxDesktop;
}

/** Calls an operation of the desktop host. Rejects also in the web version. */
export async function askDesktopHost<Name extends OperationName>(
  name: Name,
  ...args: Parameters<DesktopOperations[Name]>
): Promise<Awaited<ReturnType<DesktopOperations[Name]>>> {
  const operation = desktopBridge()?.[name] as ((...args: unknown[]) => Promise<never>) | undefined;
  if (!operation) throw new Error(`There is no desktop host for ${name}`);
  return operation(...args);
}

type ChangeName = {
  [Name in OperationName]: Awaited<ReturnType<DesktopOperations[Name]>> extends OpResult ? Name : never;
}[OperationName];

/** The same for a change. Rejects also when the host refuses it. */
export async function changeInHost<Name extends ChangeName>(
  name: Name,
  ...args: Parameters<DesktopOperations[Name]>
): Promise<void> {
  const { success, error }: OpResult = await askDesktopHost<ChangeName>(name, ...args);
  if (!success) throw new Error(error ?? `The desktop host refused ${name}`);
}
