/*
 * Runs PlayerVolume against a mocked output and localStorage, with plain objects as engines
 * because they are told apart by identity alone.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { PlayerVolume } from './player-volume';

describe('PlayerVolume', () => {
  const output = { apply: vi.fn(), flash: vi.fn(), mutedLabel: () => 'Muted' };
  const engine = {};

  beforeEach(() => {
    // PlayerVolume reads the storage when it is created, so leftovers would change the next test;
    // the shared mocks would keep their calls.
    localStorage.clear();
    vi.clearAllMocks();
  });

  it('gives an engine the remembered volume, and follows what it does afterwards', () => {
    localStorage.setItem('volume', '0.3');
    const volume = new PlayerVolume(output);
    volume.follow(engine, 1);
    expect(output.apply).toHaveBeenCalledExactlyOnceWith(0.3);
    expect(volume.value()).toBe(0.3);
    volume.follow(engine, 0.8);
    expect(volume.value()).toBe(0.8);
    // What an engine reports is shown but not stored, so the user's 0.3 remains for the next one.
    expect(localStorage.getItem('volume')).toBe('0.3');
  });

  it('gives it again to another engine, and to one that could not take it for a while', () => {
    localStorage.setItem('volume', '0.3');
    const volume = new PlayerVolume(output);
    volume.follow(engine, 1);
    volume.follow({}, 1);
    // Null forgets the engine, so the same object counts as new afterwards and brings the third
    // call of apply.
    volume.follow(null, 1);
    volume.follow(engine, 1);
    expect(output.apply).toHaveBeenCalledTimes(3);
  });

  it('takes the volume of the engine while the user has set none', () => {
    const volume = new PlayerVolume(output);
    volume.follow(engine, 0.6);
    expect(volume.value()).toBe(0.6);
    expect(output.apply).not.toHaveBeenCalled();
    expect(localStorage.getItem('volume')).toBeNull();
  });

  it('returns from mute to the volume before it, or to the middle', () => {
    const volume = new PlayerVolume(output);
    volume.set(0.8);
    volume.toggleMute();
    expect(output.flash).toHaveBeenLastCalledWith('volume_off', 'Muted');
    expect(localStorage.getItem('volume')).toBe('0');
    // Setting 0 is no mute, so the volume to return to stays 0.8 and doesn't become 0.4.
    volume.set(0.4);
    volume.set(0);
    volume.toggleMute();
    expect(volume.value()).toBe(0.8);

    localStorage.setItem('volume', '0');
    const next = new PlayerVolume(output);
    // A new instance knows no volume before the mute and falls back to 0.5.
    next.toggleMute();
    expect(next.value()).toBe(0.5);
  });

  it('reaches both ends in steps', () => {
    const volume = new PlayerVolume(output);
    volume.set(0.15);
    // Each step is rounded to hundredths: 0.1, 0.05, 0.
    for (let step = 0; step < 3; step++) volume.adjust(-0.05);
    expect(volume.value()).toBe(0);
    expect(output.flash).toHaveBeenLastCalledWith('volume_off', '0%');
    volume.adjust(2);
    expect(volume.value()).toBe(1);
  });
});
