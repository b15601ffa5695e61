import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { ViewCommandsService } from '~/navigation/view-commands.service';
import { resolveWorkspaceCommand } from './palette-command';
import { PlayerSwitchCommandsService } from './player-switch-commands.service';

const notices = { show: vi.fn() };

beforeEach(() =>
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), { provide: NoticesService, useValue: notices }],
  }),
);
afterEach(() => vi.unstubAllGlobals());

async function playersWith(bridge: object | undefined): Promise<string> {
  vi.stubGlobal('tivoxDesktop', bridge);
  await TestBed.inject(PlayerSwitchCommandsService).ensureEmbeddedMpvSupportLoaded();
  return TestBed.inject(ViewCommandsService)
    .commands()
    .map((command) => resolveWorkspaceCommand(command, (key) => key))
    .filter(({ visible }) => visible)
    .map(({ id, enabled }) => id.replace('switch-player-', '') + (enabled ? '' : ' (in use)'))
    .join(', ');
}

const ignore = (): void => undefined;
const WEB_PLAYERS = 'videojs (in use), html5, artplayer';

it.each([
  ['the web version', undefined, WEB_PLAYERS],
  [
    'a desktop with every player',
    {
      openInMpv: ignore,
      openInVlc: ignore,
      prepareEmbeddedMpv: ignore,
      getEmbeddedMpvSupport: () => Promise.resolve({ supported: true }),
    },
    `${WEB_PLAYERS}, embedded-mpv, mpv, vlc`,
  ],
  [
    'a desktop that can not tell',
    { prepareEmbeddedMpv: ignore, getEmbeddedMpvSupport: () => Promise.reject(new Error('gone')) },
    WEB_PLAYERS,
  ],
])('offers the players of %s', async (_what, bridge, players) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  expect(await playersWith(bridge)).toBe(players);
});

it('changes the setting', async () => {
  await playersWith(undefined);
  const [, html5] = TestBed.inject(ViewCommandsService).commands();
  html5.run({ query: '' });
  await vi.waitFor(() => expect(notices.show).toHaveBeenCalledTimes(1));
  expect(TestBed.inject(SettingsStore).player()).toBe('html5');
  expect(await playersWith(undefined)).toBe('videojs, html5 (in use), artplayer');
});
