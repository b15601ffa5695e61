import { createSerialQueue } from '~/core/async/request-order';
import { matchKeyCandidates, matchKeys } from '~/library/matching/title-keys';
import type { MultiSourceController } from '~/player/movie-copies/multi-source-controller';
import { buildVodSourceId, type MultiSourceMovie } from '~/player/movie-copies/vod-source';
import type { VodSourcePinService } from '~/player/movie-copies/vod-source-pin.service';

/** Keeps the preferred copy of one film, whose title and year may change while more gets known about it. */
export class VodSourcePins {
  /** Keys under which a pin was found or stored. */
  private readonly usedKeys = new Set<string>();
  private readonly enqueue = createSerialQueue();

  constructor(
    private readonly storage: VodSourcePinService,
    private readonly controller: MultiSourceController,
  ) {}

  /** Answers the id of the copy when it lies in the playlist on screen. */
  async load(movie: MultiSourceMovie): Promise<number | null> {
    const pin = await this.storage.get(matchKeyCandidates(movie));
    if (!pin) return null;
    this.usedKeys.add(pin.matchKey);
    this.controller.setPinnedSource(buildVodSourceId(pin));
    return pin.playlistId === movie.playlistId ? pin.contentId : null;
  }

  /** Makes a copy the preferred one, or takes that back. */
  toggle(movie: MultiSourceMovie, sourceId: string): Promise<void> {
    return this.enqueue(async () => {
      const copy = this.controller.sources().find(({ id }) => id === sourceId);
      const keys = matchKeys(movie);
      if (!copy || keys.length === 0) return;
      const staleKeys = [...this.usedKeys].filter((key) => !keys.includes(key));
      if (copy.isPinned) {
        if (await this.storage.clear([...keys, ...staleKeys])) this.controller.setPinnedSource(null);
        return;
      }
      const [matchKey, ...aliases] = keys;
      const { playlistId, contentId } = copy;
      const pin = { matchKey, playlistId, contentId, portalType: 'xtream' } as const;
      if (!(await this.storage.set(pin, staleKeys, aliases))) return;
      keys.forEach((key) => this.usedKeys.add(key));
      this.controller.setPinnedSource(copy.id);
    });
  }
}
