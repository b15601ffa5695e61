import type { DesktopPlatform } from './bridge-records.ts';
import type { GuideOperations, GuidePushes } from './guide-operations.ts';
import type { LibraryOperations, LibraryPushes } from './library-operations.ts';
import type { PlayerOperations, PlayerPushes } from './player-operations.ts';
import type { PortalOperations } from './portal-operations.ts';
import type { ShellOperations, ShellPushes } from './shell-operations.ts';
import type { TransferOperations, TransferPushes } from './transfer-operations.ts';

/** Everything that a page can ask of the desktop host. */
export interface DesktopOperations
  extends
    LibraryOperations,
    GuideOperations,
    PortalOperations,
    PlayerOperations,
    TransferOperations,
    ShellOperations {}

/** What the host reports by itself: the name of the subscription and the event that listeners get. */
export interface DesktopPushes
  extends LibraryPushes, GuidePushes, PlayerPushes, TransferPushes, ShellPushes {}

export type OperationName = keyof DesktopOperations;
export type PushName = keyof DesktopPushes;

/**
 * The operations of a host that leaves some out. A whole family is left out by its keys:
 *
 *     const operations = { … } satisfies OperationsWithout<keyof EmbeddedMpvOperations | 'closeWindow'>;
 */
export type OperationsWithout<LeftOut extends OperationName> = Omit<DesktopOperations, LeftOut>;

/** Adds a listener and returns the function that removes it. */
export type Subscribe<Event> = (listener: (event: Event) => void) => () => void;

export type DesktopSubscriptions = { [Name in PushName]: Subscribe<DesktopPushes[Name]> };

/** The bridge as the page sees it. What the host does not offer is absent; it never changes while the page lives. */
export interface DesktopBridge extends Partial<DesktopOperations>, Partial<DesktopSubscriptions> {
  readonly platform?: DesktopPlatform;
}

const pushes: Record<PushName, true> = {
  onDbOperationEvent: true,
  onPlaybackPositionUpdate: true,
  onEpgProgress: true,
  onExternalPlayerSessionUpdate: true,
  onPlayerError: true,
  onEmbeddedMpvSessionUpdate: true,
  onEmbeddedMpvLinkWanted: true,
  onDownloadsUpdate: true,
  onDownloadLinkWanted: true,
  onRecordingsUpdate: true,
  onWindowStateChange: true,
  onWindowCloseRequested: true,
  onReplacementRequested: true,
  onAppUpdateStatusChange: true,
  onChannelChange: true,
  onRemoteControlCommand: true,
};

/** Every push, also those that a host leaves out. */
export const PUSH_NAMES = Object.keys(pushes) as readonly PushName[];
