import type { PlaylistMeta } from '~common/playlists/playlist';
import { isStalkerPlaylist } from '~common/playlists/playlist-kind';
import type { Logger } from '~/core/logging/logger';
import { isFullStalkerPortal } from '~/core/portals/stalker-portal';
import { answerData } from '../protocol/portal-answer';
import { startWorkerInterval } from './worker-interval';

/** How often a portal wants to hear from its boxes, and by how much later than others this one reports. */
export interface StalkerTiming {
  watchdogTimeoutSeconds?: number;
  timeslotSeconds?: number;
}

interface Rhythm {
  periodSeconds: number;
  timeslotSeconds: number;
}

interface Watch {
  playlist: PlaylistMeta;
  isPinging: boolean;
  stopTimer: () => void;
}

interface WatchdogDeps {
  sendRequest: (playlist: PlaylistMeta, params: Record<string, string>) => Promise<unknown>;
  readPersistedPlaylist: (id: string) => Promise<PlaylistMeta | undefined>;
  /** Gives the id of the event when the portal wants to know that it was seen. */
  showEvent: (playlist: PlaylistMeta, event: unknown) => string | undefined;
  logger: Logger;
}

const REPORT_PARAMS = { type: 'watchdog', JsHttpRequest: '1-xml' };

/** Reports to the portal that is open, as a running box does: else the portal ends the session. */
export class StalkerWatchdog {
  private readonly rhythms = new Map<string, Rhythm>();
  private activeId?: string;
  private watch?: Watch;
  private decorate = (playlist: PlaylistMeta): PlaylistMeta => playlist;

  constructor(private readonly deps: WatchdogDeps) {}

  /** Ends the reports to any other portal. Simple portals want none. */
  setActivePlaylist(playlist: PlaylistMeta | undefined): void {
    this.activeId = playlist?._id;
    if (playlist && this.watch?.playlist._id === playlist._id && wantsReports(playlist)) {
      this.watch.playlist = playlist;
      return;
    }
    this.stop();
    if (playlist && wantsReports(playlist)) this.start(playlist);
  }

  isActivePlaylist(id: string): boolean {
    return this.activeId === id;
  }

  /** Corrects a record before each report. */
  registerPlaylistDecorator(decorate: (playlist: PlaylistMeta) => PlaylistMeta): void {
    this.decorate = decorate;
  }

  applyProfileTiming(id: string, timing: StalkerTiming): void {
    const rhythm = rhythmOf(timing);
    const before = this.rhythms.get(id) ?? rhythmOf({});
    this.rhythms.set(id, rhythm);
    const isSame =
      before.periodSeconds === rhythm.periodSeconds && before.timeslotSeconds === rhythm.timeslotSeconds;
    if (!isSame && this.watch?.playlist._id === id) this.schedule(this.watch);
  }

  private start(playlist: PlaylistMeta): void {
    const watch = { playlist, isPinging: false, stopTimer: () => undefined };
    this.watch = watch;
    void this.ping(watch, '1');
    this.schedule(watch);
  }

  private stop(): void {
    this.watch?.stopTimer();
    this.watch = undefined;
  }

  private schedule(watch: Watch): void {
    watch.stopTimer();
    const { periodSeconds, timeslotSeconds } = this.rhythms.get(watch.playlist._id) ?? rhythmOf({});
    const repeat = (): void => {
      watch.stopTimer = startWorkerInterval(() => void this.ping(watch, '0'), periodSeconds * 1000);
    };
    if (timeslotSeconds === 0) return repeat();
    const delay = setTimeout(repeat, timeslotSeconds * 1000);
    watch.stopTimer = () => clearTimeout(delay);
  }

  private async ping(watch: Watch, init: '0' | '1'): Promise<void> {
    if (watch.isPinging) return;
    watch.isPinging = true;
    try {
      const { _id: id } = watch.playlist;
      const stored = await this.deps.readPersistedPlaylist(id).catch(() => undefined);
      if (this.watch !== watch) return;
      watch.playlist = stored ?? watch.playlist;
      const playlist = this.decorate(watch.playlist);
      if (!wantsReports(playlist)) return this.stop();
      const { data: event } = answerData(
        await this.deps.sendRequest(playlist, {
          ...REPORT_PARAMS,
          action: 'get_events',
          event_active_id: '0',
          cur_play_type: '0',
          init,
        }),
      );
      const seenId = this.deps.showEvent(playlist, event);
      if (seenId) {
        const params = { ...REPORT_PARAMS, action: 'confirm_event', event_active_id: seenId };
        await this.deps.sendRequest(playlist, params);
      }
    } catch (error) {
      this.deps.logger.warn('Watchdog ping failed:', error);
    } finally {
      watch.isPinging = false;
    }
  }
}

function wantsReports(playlist: PlaylistMeta): boolean {
  return isStalkerPlaylist(playlist) && isFullStalkerPortal(playlist);
}

function rhythmOf({ watchdogTimeoutSeconds = 120, timeslotSeconds = 0 }: StalkerTiming): Rhythm {
  const periodSeconds = wholeBetween(30, watchdogTimeoutSeconds, 3600);
  return { periodSeconds, timeslotSeconds: wholeBetween(0, timeslotSeconds, periodSeconds - 1) };
}

function wholeBetween(least: number, value: number, most: number): number {
  return Number.isFinite(value) ? Math.min(most, Math.max(least, Math.floor(value))) : least;
}
