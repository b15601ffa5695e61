/*
 * Adds text tracks to a fake video and reads from their modes which subtitles are shown. The tests
 * cover the setting of the user, the language of the program, marks of the stream, choices by
 * hand, and engines with a menu of their own.
 */
import { expect, it, vi } from 'vitest';
import { SubtitleTracks } from './subtitle-tracks';

/** A media element as far as its text tracks go, which the test browser lacks. */
class FakeVideo extends EventTarget {
  readonly textTracks = Object.assign(new EventTarget(), { list: [] as TextTrack[] });

  /**
   * No track elements in the page, so all tracks come from the list.
   */
  querySelectorAll(): HTMLTrackElement[] {
    return [];
  }

  constructor() {
    super();
    // Each loop over the tracks asks the list anew, and so sees those that were added since.
    Object.assign(this.textTracks, { [Symbol.iterator]: () => this.textTracks.list.values() });
  }

  add(label: string, mode: TextTrackMode, kind = 'subtitles', language = ''): TextTrack {
    const track = { label, mode, kind, language } as TextTrack;
    this.textTracks.list.push(track);
    // Listeners run before this returns, so a test can read the resulting mode from the track
    // straight away.
    this.textTracks.dispatchEvent(new Event('addtrack'));
    return track;
  }
}

function setUp({ areWanted = false, hasOwnMenu = false } = {}) {
  const video = new FakeVideo();
  // An object, so that the callback below reads the value of the moment. Changing it announces
  // nothing, hence the call of `applySetting`.
  const setting = { areWanted };
  const onChange = vi.fn();
  const subtitles = new SubtitleTracks(
    video as unknown as HTMLMediaElement,
    { areWanted: () => setting.areWanted, language: () => 'de', hasOwnMenu, onChange },
    new AbortController().signal,
  );
  const setWanted = (value: boolean): void => {
    setting.areWanted = value;
    subtitles.applySetting();
  };
  return { video, subtitles, setWanted, onChange };
}

it('hides what a stream shows by itself, and brings it back when the user wants subtitles', () => {
  const { video, setWanted } = setUp();
  // German arrives already showing, which is how a stream marks its subtitles. It is switched off,
  // yet remembered for when the user wants some.
  const [english, german] = [video.add('English', 'disabled'), video.add('Deutsch', 'showing')];
  expect(german.mode).toBe('disabled');
  setWanted(true);
  expect([english.mode, german.mode]).toEqual(['disabled', 'showing']);
  setWanted(false);
  expect(german.mode).toBe('disabled');
});

it('shows a user who wants subtitles those in the language of the program, unless the stream marks others', () => {
  const { video } = setUp({ areWanted: true });
  // The only one on offer is shown although its language is another; it has to give way when
  // German arrives.
  const english = video.add('English', 'disabled', 'subtitles', 'eng');
  expect(english.mode).toBe('showing');
  const german = video.add('Deutsch', 'disabled', 'subtitles', 'ger');
  expect([english.mode, german.mode]).toEqual(['disabled', 'showing']);

  const marked = setUp({ areWanted: true }).video;
  // Already showing, so it goes before the German one that matches the language.
  const french = marked.add('Français', 'showing', 'subtitles', 'fra');
  expect([french.mode, marked.add('Deutsch', 'disabled', 'subtitles', 'ger').mode]).toEqual([
    'showing',
    'disabled',
  ]);
});

it('follows a choice from then on, whatever the setting says and the stream adds', () => {
  const { video, subtitles, setWanted } = setUp();
  // Not a subtitle track, so it takes no place in the list and English gets id 0.
  video.add('data', 'hidden', 'metadata');
  const english = video.add('', 'disabled');
  subtitles.select(0);
  setWanted(false);
  expect(subtitles.list()).toEqual([{ id: 0, label: '', selected: true }]);
  // No such id, so the choice stays as it was.
  subtitles.select(7);
  expect(english.mode).toBe('showing');
  // Switching off is a choice as well: neither the setting nor a track that arrives showing undoes
  // it.
  subtitles.select(-1);
  setWanted(true);
  expect(video.add('Late', 'showing').mode).toBe('disabled');
});

it('leaves subtitles to a menu of the engine once the stream plays', () => {
  const { video } = setUp({ hasOwnMenu: true });
  expect(video.add('English', 'showing').mode).toBe('disabled');
  // Until this event tracks are still switched off as they arrive; after it their modes are left
  // alone.
  video.dispatchEvent(new Event('playing'));
  expect(video.add('Deutsch', 'showing').mode).toBe('showing');
});
