import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { PlayerFeedback } from './player-feedback';

describe('recordings in the middle of the picture', () => {
  let feedback: PlayerFeedback;
  const label = (): string | undefined => feedback.current()?.label;
  const follow = (active: boolean, message: string | null = null, transitionKey?: string): void =>
    feedback.followRecording({ active, message, transitionKey }, { active: 'Recording', saved: 'Saved' });

  beforeEach(() => {
    vi.useFakeTimers();
    feedback = TestBed.runInInjectionContext(() => new PlayerFeedback());
  });
  afterEach(() => vi.useRealTimers());

  it('flashes when one starts and ends, with what went wrong', () => {
    follow(false);
    expect(label()).toBeUndefined();
    follow(true);
    expect(label()).toBe('Recording');
    vi.advanceTimersByTime(900);
    follow(true);
    expect(label()).toBeUndefined();
    follow(false);
    expect(label()).toBe('Saved');
    follow(true);
    follow(false, 'Disk full');
    expect(label()).toBe('Disk full');
  });

  it('takes the recording of another playback as it is', () => {
    follow(true, null, 'a');
    expect(label()).toBe('Recording');
    follow(false, null, 'b');
    expect(label()).toBeUndefined();
    follow(true, null, 'b');
    feedback.flash('volume_up', '50%');
    follow(false, null, 'c');
    expect(label()).toBe('50%');
  });
});
