import { DestroyRef, inject } from '@angular/core';
import type { DesktopPushes, PushName, Subscribe } from '~common/bridge/desktop-bridge';
import { desktopBridge } from './bridge-access';

/** Takes what the desktop host reports by itself, as long as the surrounding view or service lives. */
export function followHost<Name extends PushName>(
  name: Name,
  take: (event: DesktopPushes[Name]) => void,
): void {
  const subscribe = desktopBridge()?.[name] as Subscribe<DesktopPushes[Name]> | undefined;
  const unsubscribe = subscribe?.(take);
  if (unsubscribe) inject(DestroyRef).onDestroy(unsubscribe);
}
