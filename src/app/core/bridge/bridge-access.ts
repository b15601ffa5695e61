import type { DesktopBridge, DesktopOperations, OperationName } from '~common/bridge/desktop-bridge';

/** The bridge to the desktop host, read anew at each call; absent in the web version and in workers. */
export function desktopBridge(): DesktopBridge | undefined {
  if (typeof window === 'undefined') return undefined;
  return (window as { tivoxDesktop?: DesktopBridge }).tivoxDesktop;
}

/** Whether the host has every one of these operations. A host may lack any of them. */
export function offersOperations(...names: (keyof DesktopBridge)[]): boolean {
  const bridge = desktopBridge();
  return bridge !== undefined && names.every((name) => typeof bridge[name] === 'function');
}

/** Calls an operation of the desktop host. Rejects also where the host lacks it. */
export async function askDesktopHost<Name extends OperationName>(
  name: Name,
  ...args: Parameters<DesktopOperations[Name]>
): Promise<Awaited<ReturnType<DesktopOperations[Name]>>> {
  const operation = desktopBridge()?.[name] as ((...args: unknown[]) => Promise<never>) | undefined;
  if (!operation) throw new Error(`The desktop host does not offer ${name}`);
  return operation(...args);
}
