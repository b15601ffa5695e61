import type { Playlist } from '~common/playlists/playlist';
import type { SourceProbe } from '~common/portals/portal-requests';
import {
  CONNECTIVITY_GUARD_RESET,
  type DataRequests,
  type DataRequestType,
  DataService,
} from './data.service';

/** Before a retry that the user asks for. Whether it worked does not matter: the retry will tell. */
export async function requestConnectivityGuardReset(
  dataService: DataService,
  url: string | null | undefined,
): Promise<void> {
  if (!url) return;
  try {
    await dataService.sendIpcEvent(CONNECTIVITY_GUARD_RESET, { url });
  } catch {
    // The guard stays as it is.
  }
}

/** Marks the requests to portals of one source check, and sends none after its end. */
export function createProbeScopedDataService(
  dataService: DataService,
  probe: SourceProbe | undefined,
  signal: AbortSignal,
): DataService {
  return probe ? new ProbeScopedDataService(dataService, probe, signal) : dataService;
}

class ProbeScopedDataService extends DataService {
  constructor(
    private readonly dataService: DataService,
    private readonly probe: SourceProbe,
    private readonly signal: AbortSignal,
  ) {
    super();
  }

  override async sendIpcEvent<Type extends DataRequestType>(
    type: Type,
    payload: DataRequests[Type]['payload'],
  ): Promise<DataRequests[Type]['answer']> {
    if (this.signal.aborted) throw new Error('Source probe cancelled');
    if (Date.now() >= this.probe.deadlineAt) throw new Error('Source probe deadline exceeded');
    return this.dataService.sendIpcEvent(type, { ...payload, probe: this.probe, silent: true });
  }

  override fetchPlaylistFromUrl(url: string, userAgent?: string): Promise<Playlist> {
    return this.dataService.fetchPlaylistFromUrl(url, userAgent);
  }
}
