/*
 * Checks through a controlled player which settings groups are offered and which parts count as
 * changed. Each row gives only the state and abilities that matter to it, and
 * createControlledPlayer supplies the rest.
 */
import { describe, expect, it } from 'vitest';
import type { PlayerCapabilities, PlayerControllerState } from '../../controller/player-controller';
import { createControlledPlayer } from '../../../../testing/controlled-player';
import { summarizePlayerSettings } from './player-settings-summary';

/**
 * Ids start at 0, so the default of -1 leaves every track unselected.
 */
const tracks = (count: number, selected = -1) =>
  Array.from({ length: count }, (_, id) => ({ id, label: `Track ${id}`, selected: id === selected }));

function summarize(state: Partial<PlayerControllerState>, can: Partial<PlayerCapabilities>) {
  const { player } = createControlledPlayer(state, can);
  return summarizePlayerSettings(player.capabilities(), player.state());
}

describe('settings of a player', () => {
  it.each<[string[], Partial<PlayerControllerState>, Partial<PlayerCapabilities>]>([
    [[], { audioTracks: tracks(1), qualityLevels: tracks(1) }, { audioTracks: true, qualityLevels: true }],
    [
      ['audio', 'quality'],
      { audioTracks: tracks(2), qualityLevels: tracks(2) },
      { audioTracks: true, qualityLevels: true },
    ],
    [[], {}, { subtitles: true }],
    [['subtitles'], { subtitleTracks: tracks(1) }, { subtitles: true }],
    [['subtitles'], {}, { externalSubtitles: true }],
    [['speed', 'aspect'], {}, { playbackSpeed: true, aspectRatio: true }],
  ])('offers %j', (groups, state, can) => {
    const summary = summarize(state, can);
    // Turns the record into the list of the offered groups. The order is compared too, so the rows
    // have to name the groups in the order of the record.
    expect(Object.entries(summary.groups).flatMap(([group, offered]) => (offered ? group : []))).toEqual(
      groups,
    );
    expect(summary.isAvailable).toBe(groups.length > 0);
  });

  // The first audio track counts as the normal choice: tracks(2, 0) changes nothing, while
  // tracks(2, 1) marks the tracks. With no track selected nothing is marked either.
  it.each<[string, Partial<PlayerControllerState>]>([
    ['', { audioTracks: tracks(2, 0), playbackSpeed: 1, qualityAutoEnabled: true }],
    ['', { audioTracks: tracks(2) }],
    ['tracks', { audioTracks: tracks(2, 1) }],
    ['tracks', { subtitleTracks: tracks(1, 0), subtitlesEnabled: true }],
    ['picture', { playbackSpeed: 1.5 }],
    ['picture', { aspectRatio: '4:3' }],
    ['picture', { qualityLevels: tracks(2, 0), qualityAutoEnabled: false }],
  ])('marks "%s" as changed with %j', (changed, state) => {
    // All abilities are on, so the difference between the rows comes from the state alone.
    const can = {
      audioTracks: true,
      subtitles: true,
      qualityLevels: true,
      playbackSpeed: true,
      aspectRatio: true,
    };
    const { changes } = summarize(state, can);
    // Joins the names of all marked parts, so a row also fails if a second part is marked by
    // mistake.
    expect(
      Object.entries(changes)
        .flatMap(([name, is]) => (is ? name : []))
        .join(),
    ).toBe(changed);
  });
});
