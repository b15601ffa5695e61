import type Player from 'video.js/dist/types/player';
import { formatQualityLevelLabels } from '../tracks/quality-level-labels';
import { trackLabel, type StreamTracks } from '../tracks/stream-tracks';

interface AudioTrack {
  label: string;
  language: string;
  enabled: boolean;
}

interface QualityLevel {
  height?: number;
  width?: number;
  bitrate?: number;
  /** Whether the automatic choice may take it. */
  enabled: boolean;
}

type List<Item> = ArrayLike<Item> & { on(events: string[], listener: () => void): void };

/** Comes with the framework's streaming handler, which its types leave out. */
type QualityLevelList = List<QualityLevel> & { selectedIndex: number };

/** There when the framework has levels to choose from. */
interface StreamingTech {
  vhs: {
    playlists: { one(event: string, listener: () => void): void };
    playlistController_: { runFastQualitySwitch_?(): void };
  };
}

export function frameworkTracks(player: Player, onChange: () => void): StreamTracks {
  const audioTracks = player.audioTracks() as unknown as List<AudioTrack>;
  const levels = (player as unknown as { qualityLevels(): QualityLevelList }).qualityLevels();
  let fixedLevel: QualityLevel | undefined;
  audioTracks.on(['addtrack', 'removetrack', 'change'], onChange);
  levels.on(['addqualitylevel', 'removequalitylevel', 'change'], onChange);
  return {
    audio: {
      list: () =>
        Array.from(audioTracks, ({ label, language, enabled }, id) => ({
          id,
          label: trackLabel(label, language),
          selected: enabled,
        })),
      select: (id) => {
        const chosen = audioTracks[id];
        if (!chosen) return;
        chosen.enabled = true;
        // The framework's own tracks are off by now; those of the browser play on beside each other.
        for (const track of Array.from(audioTracks))
          if (track !== chosen && track.enabled) track.enabled = false;
      },
    },
    quality: {
      list: () => {
        const labels = formatQualityLevelLabels(Array.from(levels));
        return Array.from(levels, (level, id) => ({ id, label: labels[id], selected: level === fixedLevel }));
      },
      select: (id) => {
        if (id !== -1 && !levels[id]) return;
        fixedLevel = levels[id];
        for (const level of Array.from(levels)) level.enabled = !fixedLevel;
        if (!fixedLevel) return;
        // Its streaming handler turns to what is switched on again, but often plays out its buffer first.
        fixedLevel.enabled = true;
        if (levels[levels.selectedIndex] === fixedLevel) return;
        const { playlists, playlistController_ } = (player.tech(true) as unknown as StreamingTech).vhs;
        const emptyBuffer = (): void => playlistController_.runFastQualitySwitch_?.();
        playlists.one('mediachange', () => queueMicrotask(emptyBuffer));
      },
    },
    readStats: () => {
      const level: QualityLevel | undefined = levels[levels.selectedIndex];
      return level ? { width: level.width, height: level.height, streamBitrateBps: level.bitrate } : null;
    },
  };
}
