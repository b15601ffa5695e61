/*
 * Drives the control bar through the DOM, with a controller whose commands are spies, and checks
 * what the bar asks of it. The setup appends the bar to the document, so that focus and bubbling
 * keys work as in a page, and leaves in `render` a way to wait until Angular has settled. The
 * helpers that click and press keys wait with it, so that expectations see the finished view. The
 * last test turns to the bounds sync and uses the bar merely as the element to follow.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { beforeEach, expect, it, vi } from 'vitest';
import type { EmbeddedMpvBounds } from '~common/players/player-records';
import {
  createDefaultPlayerState,
  DEFAULT_PLAYER_CAPABILITIES,
  type PlayerCommands,
  type PlayerController,
} from '../../controller/player-controller';
import { EMBEDDED_MPV_OFFSCREEN_BOUNDS, EmbeddedMpvBoundsSync } from './embedded-mpv-bounds';
import { EmbeddedMpvNativeBarComponent } from './embedded-mpv-native-bar.component';

const commands = { setPlaybackSpeed: vi.fn(), setSubtitleTrack: vi.fn(), seekBy: vi.fn() };
const track = { id: 3, label: 'English', selected: false };
const controller: PlayerController = {
  state: signal({
    ...createDefaultPlayerState(),
    ...{ status: 'playing', playbackSpeed: 1.5, subtitleTracks: [track], canSeek: true, durationSeconds: 60 },
  }),
  capabilities: signal({ ...DEFAULT_PLAYER_CAPABILITIES, playbackSpeed: true, subtitles: true, seek: true }),
  commands: commands as unknown as PlayerCommands,
};

let bar: HTMLElement;
let render: () => Promise<void>;
/**
 * The key starts at whatever has the focus and bubbles, so handlers further up in the document get
 * it too.
 */
const press = async (key: string): Promise<void> => {
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  await render();
};
const open = async (kind: string): Promise<void> => {
  bar.querySelector<HTMLElement>(`[data-embedded-mpv-menu-button=${kind}]`)?.click();
  await render();
};
const focused = (): string | undefined => document.activeElement?.querySelector('span')?.textContent;

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const fixture = TestBed.createComponent(EmbeddedMpvNativeBarComponent);
  bar = fixture.nativeElement as HTMLElement;
  document.body.append(bar);
  fixture.componentRef.setInput('controller', controller);
  fixture.componentRef.setInput('playerSurface', document.body);
  render = () => fixture.whenStable();
  await render();
});

it('offers speeds in place of the controls, to the keyboard too', async () => {
  await open('speed');
  expect(focused()).toBe('1.5×');
  await press('ArrowRight');
  await press('ArrowRight');
  expect(focused()).toBe('2×');
  // The controller can seek, so this shows that the arrows belong to the panel while it is open.
  expect(commands.seekBy).not.toHaveBeenCalled();
  (document.activeElement as HTMLElement).click();
  await render();
  expect(commands.setPlaybackSpeed).toHaveBeenCalledWith(2);
  // The bar gives the focus back in a timeout, which `render` need not wait for.
  await vi.waitFor(() => expect(document.activeElement?.getAttribute('playerButton')).toBe('SPEED_TOOLTIP'));
});

it('switches subtitles off, and leaves everything as it is on Escape', async () => {
  await open('subtitle');
  await press('Escape');
  expect(bar.querySelector('[role=menu]')).toBeNull();
  await open('subtitle');
  bar.querySelector<HTMLElement>('[role=menuitemradio]')?.click();
  // Comparing the whole list of calls also proves that the Escape before sent nothing. The first
  // entry means no subtitles, sent as -1.
  expect(commands.setSubtitleTrack.mock.calls).toEqual([[-1]]);
});

it('takes the window away while the page shows something over it', async () => {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      /**
       * Never calls back, so no bounds come from a resize here.
       */
      observe(): void {}
      disconnect(): void {}
    },
  );
  const covered = signal(false);
  const seen: EmbeddedMpvBounds[] = [];
  const picture = new EmbeddedMpvBoundsSync(bar, covered);
  const lifetime = new AbortController();
  picture.follow((bounds) => seen.push(bounds), lifetime.signal);
  expect(seen).toEqual([{ x: 0, y: 0, width: 1, height: 1 }]);
  covered.set(true);
  picture.sync();
  // Compares by identity: the shared constant itself has to arrive.
  await vi.waitFor(() => expect(seen.at(-1)).toBe(EMBEDDED_MPV_OFFSCREEN_BOUNDS));
  lifetime.abort();
  vi.unstubAllGlobals();
});
