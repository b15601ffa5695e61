import { inject, Injectable } from '@angular/core';
import type {
  XtreamAccountInfo,
  XtreamCredentials,
  XtreamEpgListing,
  XtreamSeriesInfo,
  XtreamVodInfo,
  XtreamVodStream,
} from '~common/portals/xtream-answers';
import { readXtreamFilm, readXtreamSeries } from '~common/portals/xtream-details';
import { readXtreamList } from '~common/portals/xtream-list';
import { DataService, ERROR, XTREAM_REQUEST } from '~/core/data/data.service';
import { upcomingEpgEntries } from '~/core/epg/epg-entries';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';
import { isLoginRefusal } from './account-health';
import { type GuideTexts, readXtreamEpgListings } from './epg-listings';
import { AccountConnections } from './account-connections.service';

/** Servers differ in which of these tells about the account; undefined stands for no action. */
export const XTREAM_ACCOUNT_INFO_ACTIONS = ['get_account_info', undefined, 'get_profile'] as const;

export interface XtreamRequestOptions {
  /** The caller does without the answer: a failure shows no notice. */
  suppressErrorLog?: boolean;
}

type Id = string | number;

/**
 * Asks an Xtream server. Everything rejects with the reason when there is no answer, and lists also when it is none.
 *
 */
@Injectable({ providedIn: 'root' })
export class XtreamApiService {
  private readonly data = inject(DataService);
  private readonly guideTexts = new Map<string, GuideTexts>();
  private readonly connections = inject(AccountConnections);

  async getAccountInfo(
    credentials: XtreamCredentials,
    options?: XtreamRequestOptions,
  ): Promise<XtreamAccountInfo> {
    let answer: XtreamAccountInfo | undefined;
    let failure: unknown;
    for (const action of XTREAM_ACCOUNT_INFO_ACTIONS) {
      try {
        answer = await this.ask<XtreamAccountInfo>(credentials, { action }, options);
        if (Object.keys(answer?.user_info ?? {}).length === 0) continue;
        this.connections.note(credentials, answer);
        return answer;
      } catch (error) {
        failure = error;
        if (isLoginRefusal((error as { status?: unknown }).status, action)) throw error;
      }
    }
    if (answer) return answer;
    throw failure instanceof Error ? failure : new Error('Failed to fetch Xtream account info');
  }

  getVodStreams(
    credentials: XtreamCredentials,
    { categoryId, ...options }: XtreamRequestOptions & { categoryId?: Id } = {},
  ): Promise<XtreamVodStream[]> {
    return this.list(credentials, { action: 'get_vod_streams', category_id: categoryId }, options);
  }

  /** A film as its category lists it; null when it is not there. */
  async getVodStream(
    credentials: XtreamCredentials,
    vodId: Id,
    categoryId: Id,
    options?: XtreamRequestOptions,
  ): Promise<XtreamVodStream | null> {
    const films = await this.getVodStreams(credentials, { ...options, categoryId });
    return films.find(({ stream_id }) => Number(stream_id) === Number(vodId)) ?? null;
  }

  async getVodInfo(
    credentials: XtreamCredentials,
    vodId: Id,
    options?: XtreamRequestOptions,
  ): Promise<XtreamVodInfo> {
    return readXtreamFilm(await this.ask(credentials, { action: 'get_vod_info', vod_id: vodId }, options));
  }

  async getSeriesInfo(
    credentials: XtreamCredentials,
    seriesId: Id,
    options?: XtreamRequestOptions,
  ): Promise<XtreamSeriesInfo> {
    const params = { action: 'get_series_info', series_id: seriesId };
    return readXtreamSeries(await this.ask(credentials, params, options));
  }

  /** The programme on air and the next ones. */
  async getShortEpg(
    credentials: XtreamCredentials,
    streamId: Id,
    limit = 10,
    options?: XtreamRequestOptions,
  ): Promise<XtreamEpgListing[]> {
    const params = { action: 'get_short_epg', stream_id: streamId, limit };
    const answer = await this.ask(credentials, params, options);
    const texts = this.textsOf(credentials);
    const listings = readXtreamEpgListings(answer, credentials.serverTimezone, { texts });
    // Some servers send the whole day whatever is asked.
    return upcomingEpgEntries(listings, 0, limit);
  }

  /** Everything that the server's guide has for a channel. Servers spell the request in one of two ways. */
  async getFullEpg(
    credentials: XtreamCredentials,
    streamId: Id,
    options?: XtreamRequestOptions,
  ): Promise<XtreamEpgListing[]> {
    const ask = async (action: string): Promise<XtreamEpgListing[]> => {
      const answer = await this.ask(credentials, { action, stream_id: streamId }, options);
      return readXtreamEpgListings(answer, credentials.serverTimezone, {
        channelAsEpgId: true,
        texts: this.textsOf(credentials),
      });
    };
    const listings = await ask('get_simple_data_table').catch(() => []);
    return listings.length > 0 ? listings : ask('get_simple_date_table');
  }

  private textsOf({ serverUrl }: XtreamCredentials): GuideTexts {
    let texts = this.guideTexts.get(serverUrl);
    if (!texts) this.guideTexts.set(serverUrl, (texts = {}));
    return texts;
  }

  private async list<Item>(...request: Parameters<XtreamApiService['ask']>): Promise<Item[]> {
    return readXtreamList(await this.ask(...request)) as Item[];
  }

  /** Parameters without a value are left out. */
  private async ask<Payload>(
    { serverUrl, username, password, userAgent }: XtreamCredentials,
    { action, ...params }: { action?: string } & Record<string, Id | undefined>,
    { suppressErrorLog }: XtreamRequestOptions = {},
  ): Promise<Payload> {
    const all = { action, username: username.trim(), password: password.trim(), ...params };
    const given = Object.entries(all).filter(([, value]) => value !== undefined);
    const answer = await this.data.sendIpcEvent(XTREAM_REQUEST, {
      url: normalizeXtreamServerUrl(serverUrl),
      params: Object.fromEntries(given.map(([name, value]) => [name, String(value)])),
      userAgent,
      suppressErrorLog,
    });
    if (answer.type === ERROR || (answer.payload === undefined && answer.message)) {
      const { message = '', status, code } = answer;
      throw Object.assign(new Error(message || 'Request failed'), { status, code });
    }
    return answer.payload as Payload;
  }
}
