import type { AppSettings } from '../settings/app-settings.ts';
import type {
  AppUpdateReleaseNotes,
  AppUpdateReleaseNotesRequest,
  AppUpdateStatus,
  ChannelChange,
  OpResult,
  RemoteControlCommand,
  RemoteControlStatus,
  WindowState,
} from './bridge-records.ts';

/** Offered where the window has no title bar: the page then draws the buttons. */
export interface WindowButtonOperations {
  getWindowState: () => Promise<WindowState>;
  minimizeWindow: () => Promise<void>;
  toggleMaximizeWindow: () => Promise<WindowState>;
  closeWindow: () => Promise<void>;
}

export interface WindowButtonPushes {
  onWindowStateChange: WindowState;
}

export interface WindowOperations {
  toggleFullScreenWindow: () => Promise<void>;
  adjustZoomLevel: (direction: 'in' | 'out' | 'reset') => Promise<void>;
  /** While armed, closing the window waits for the page's answer. */
  setWindowCloseGuard: (armed: boolean) => Promise<void>;
  /** Answers all requests at once. */
  confirmWindowClose: () => Promise<void>;
  cancelWindowClose: (requestId: number) => Promise<void>;
}

export interface WindowPushes {
  /** The number of the request to close. */
  onWindowCloseRequested: number;
  /** The same, for another version of the program that was started and waits. */
  onReplacementRequested: number;
}

/** What this installation is, and what has changed. */
export interface UpdateOperations {
  getAppUpdateStatus: () => Promise<AppUpdateStatus>;
  getAppUpdateReleaseNotes: (request: AppUpdateReleaseNotesRequest) => Promise<AppUpdateReleaseNotes>;
}

export interface UpdatePushes {
  onAppUpdateStatusChange: AppUpdateStatus;
}

/** Offered by an installation that can replace itself. */
export interface SelfUpdateOperations {
  checkForAppUpdate: () => Promise<AppUpdateStatus>;
  downloadAppUpdate: () => Promise<AppUpdateStatus>;
  /** `downloaded`: the program is about to end. */
  installAppUpdate: () => Promise<AppUpdateStatus>;
}

export interface RemoteControlOperations {
  /** Without a `channelName` in the live view only the given fields change, else the whole status. */
  updateRemoteControlStatus: (status: Partial<RemoteControlStatus>) => Promise<void>;
  /** IPv4 addresses under which other devices reach this machine. */
  getLocalIpAddresses: () => Promise<string[]>;
  /** Why phones find no remote control although it is switched on. */
  getRemoteControlProblem: () => Promise<string | undefined>;
}

export interface RemoteControlPushes {
  onChannelChange: ChannelChange;
  onRemoteControlCommand: RemoteControlCommand;
}

export interface SettingsOperations {
  /** Takes the fields into the host's copy; rejects when they could not be stored. */
  updateSettings: (patch: Partial<AppSettings>) => Promise<OpResult>;
}

export interface ShellOperations
  extends
    WindowButtonOperations,
    WindowOperations,
    UpdateOperations,
    SelfUpdateOperations,
    RemoteControlOperations,
    SettingsOperations {}

export interface ShellPushes extends WindowButtonPushes, WindowPushes, UpdatePushes, RemoteControlPushes {}
