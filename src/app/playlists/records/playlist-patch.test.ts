/*
 * Applies patches to one stored record shared by both cases, so each result has to be a new object
 * that leaves this record as it was.
 */
import { describe, expect, it } from 'vitest';
import type { Playlist } from '~common/playlists/playlist';
import { applyPlaylistPatch } from './playlist-patch';

describe('applyPlaylistPatch', () => {
  const stored: Playlist = {
    _id: 'a',
    title: 'Home',
    stalkerToken: 'old',
    stalkerTimeslot: 5,
    userAgent: 'box',
  };

  it('changes and removes the given fields only, and never takes in channels', () => {
    // The key userAgent is present with undefined, so it overwrites 'box' and is then deleted;
    // title is absent and stays.
    const patch: Playlist = {
      _id: 'a',
      userAgent: undefined,
      count: 3,
      playlist: { header: { attrs: {}, raw: '' }, items: [] },
    };
    expect(applyPlaylistPatch(stored, patch)).toEqual({
      _id: 'a',
      title: 'Home',
      stalkerToken: 'old',
      stalkerTimeslot: 5,
      count: 3,
    });
  });

  it('replaces a session of a portal as a whole', () => {
    // The timeslot 5 goes too, as all five session fields are assigned, the missing ones as
    // undefined.
    const renewed = applyPlaylistPatch(stored, { _id: 'a', stalkerSessionPatch: { stalkerToken: 'new' } });
    expect(renewed).toEqual({ _id: 'a', title: 'Home', userAgent: 'box', stalkerToken: 'new' });
    const ended = applyPlaylistPatch(stored, { _id: 'a', stalkerSessionPatch: null });
    expect(ended).toEqual({ _id: 'a', title: 'Home', userAgent: 'box' });
  });
});
