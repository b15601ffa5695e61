import { inject, Injectable } from '@angular/core';
import type {
  XtreamCredentials,
  XtreamEpisode,
  XtreamVodInfo,
  XtreamVodStream,
} from '~common/portals/xtream-answers';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { SettingsStore } from '~/core/settings/settings.store';
import {
  allowedFormats,
  buildEpisodeUrl,
  buildLiveUrl,
  buildPastProgramUrl,
  buildVodUrl,
  catchupCandidates,
  chooseLiveFormat,
  type PastProgram,
  type XtreamCatchupVariant,
} from './stream-addresses';

const XTREAM_CATCHUP_VARIANT_KEY_PREFIX = 'xtream-catchup-variant:v4:';

const VARIANTS: readonly string[] = catchupCandidates([]);

/** Gives the stream addresses of Xtream accounts; they are empty when the account is not complete. */
@Injectable({ providedIn: 'root' })
export class XtreamUrlService {
  private readonly settings = inject(SettingsStore);

  /** How each source wants to be asked for past programmes, or the search for it. */
  private readonly variants = new Map<string, Promise<XtreamCatchupVariant | null>>();

  constructLiveUrl(account: XtreamCredentials, streamId: string | number, format?: string): string {
    const wanted = format ?? this.settings.streamFormat();
    return buildLiveUrl(account, streamId, chooseLiveFormat(wanted, allowedFormats(account)));
  }

  /** The same channel as MPEG-TS, for a player to fall back to when the user left the choice to the program. */
  constructAutoLiveTsUrl(account: XtreamCredentials, streamId: string | number): string | undefined {
    // Servers offer HLS that they don't have, and play MPEG-TS without naming it.
    const isHls = chooseLiveFormat('auto', allowedFormats(account)) === 'm3u8';
    if (this.settings.streamFormat() !== 'auto' || !isHls) return undefined;
    return buildLiveUrl(account, streamId, 'ts') || undefined;
  }

  constructVodUrl(
    account: XtreamCredentials,
    film: XtreamVodStream | XtreamVodInfo | null | undefined,
  ): string {
    return buildVodUrl(account, film);
  }

  constructEpisodeUrl(account: XtreamCredentials, episode: XtreamEpisode): string {
    return buildEpisodeUrl(account, episode);
  }

  constructCatchupUrl(
    account: XtreamCredentials,
    streamId: string | number,
    start: number,
    stop: number,
    variant: XtreamCatchupVariant,
    timezone?: string,
  ): string {
    return buildPastProgramUrl(account, { streamId, start, stop, timezone }, variant);
  }

  /** Whether it is known how the source wants to be asked for past programmes. Finding that out takes streams. */
  async isCatchupKnown(playlistId: string, account: XtreamCredentials): Promise<boolean> {
    return (await this.readVariant(variantKey(playlistId, account))) !== null;
  }

  /** The address of a past programme, in epoch seconds, as the source wants it. Null when it answers to none. */
  async resolveCatchupUrl(
    playlistId: string,
    account: XtreamCredentials,
    streamId: string | number,
    start: number,
    stop: number,
    timezone?: string,
  ): Promise<string | null> {
    const key = variantKey(playlistId, account);
    let variant = this.variants.get(key);
    if (!variant) {
      variant = this.readOrDetect(key, account, { streamId, start, stop, timezone });
      this.variants.set(key, variant);
    }
    const found = await variant;
    if (found) return this.constructCatchupUrl(account, streamId, start, stop, found, timezone);
    // Nothing answered, perhaps for want of a network: the next programme tries again.
    if (this.variants.get(key) === variant) this.variants.delete(key);
    return null;
  }

  private async readOrDetect(
    key: string,
    account: XtreamCredentials,
    program: PastProgram,
  ): Promise<XtreamCatchupVariant | null> {
    const stored = await this.readVariant(key);
    if (stored) return stored;
    for (const variant of catchupCandidates(allowedFormats(account))) {
      const url = buildPastProgramUrl(account, program, variant);
      if (!url || !(await playsProgram(url, program, account.userAgent))) continue;
      await askDesktopHost('dbSetAppState', key, variant).catch(() => undefined);
      return variant;
    }
    return null;
  }

  private async readVariant(key: string): Promise<XtreamCatchupVariant | null> {
    const stored = await askDesktopHost('dbGetAppState', key).catch(() => null);
    return stored && VARIANTS.includes(stored) ? (stored as XtreamCatchupVariant) : null;
  }
}

function variantKey(playlistId: string, account: XtreamCredentials): string {
  const formats = [...new Set(allowedFormats(account))].sort().map(encodeURIComponent).join(',');
  return `${XTREAM_CATCHUP_VARIANT_KEY_PREFIX}${playlistId}:formats:${formats || 'unknown'}`;
}

/** Some servers play a short clip for the forms that they don't know. */
async function playsProgram(url: string, { start, stop }: PastProgram, userAgent?: string): Promise<boolean> {
  const answer = await askDesktopHost('xtreamProbeUrl', url, 'GET', userAgent).catch(() => undefined);
  const { isStream = false, longestSeconds = Infinity } = answer ?? {};
  const seconds = Math.min(stop, Date.now() / 1000) - start;
  return isStream && longestSeconds > seconds / 4;
}
