import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { EmbeddedMpvSupportService } from '~/core/bridge/embedded-mpv-support.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { ViewCommandsService } from '~/navigation/view-commands.service';
import { resolveWorkspaceCommand } from './palette-command';
import { PlayerSwitchCommandsService } from './player-switch-commands.service';
import { standInHost } from '../../../testing/desktop-host';

const notices = { show: vi.fn() };

beforeEach(() =>
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), { provide: NoticesService, useValue: notices }],
  }),
);
afterEach(() => vi.unstubAllGlobals());

async function playersWith(bridge: Parameters<typeof standInHost>[0]): Promise<string> {
  if (bridge) standInHost(bridge);
  TestBed.inject(PlayerSwitchCommandsService);
  await TestBed.inject(EmbeddedMpvSupportService).ensureLoaded();
  return TestBed.inject(ViewCommandsService)
    .commands()
    .map((command) => resolveWorkspaceCommand(command, (key) => key))
    .filter(({ visible }) => visible)
    .map(({ id, enabled }) => id.replace('switch-player-', '') + (enabled ? '' : ' (in use)'))
    .join(', ');
}

const WEB_PLAYERS = 'videojs (in use), html5, artplayer';

it.each([
  ['the web version', undefined, WEB_PLAYERS],
  [
    'a desktop with every player',
    { getEmbeddedMpvSupport: () => Promise.resolve({ supported: true }) },
    `${WEB_PLAYERS}, embedded-mpv, mpv, vlc`,
  ],
  [
    'a desktop that can not tell',
    { getEmbeddedMpvSupport: () => Promise.reject(new Error('gone')) },
    `${WEB_PLAYERS}, mpv, vlc`,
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
