import type { DesktopBridge } from '~common/bridge/desktop-bridge';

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
