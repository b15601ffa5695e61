/*
 * Puts small shell scripts in the place of mpv and VLC and checks which arguments they are started
 * with, and what is reported when they refuse one. The home, the search path and the temporary
 * folder all lie in a new folder for each test. The scripts exit at once, so each play is expected
 * to reject.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { MpvProcess } from './mpv-process.ts';
import { VlcProcess } from './vlc-process.ts';

const PLAYERS = { mpv: MpvProcess, vlc: VlcProcess };
const stream = { url: 'http://tv.test/login', title: '', headers: {} };

let home: string;
beforeEach(() => {
  // The space in the name sends every path through the start with a space in it.
  home = mkdtempSync(join(tmpdir(), 'tivox home '));
  const folders = {
    HOME: home,
    TMPDIR: join(home, 'tmp'),
    PATH: join(home, 'bin'),
    ProgramFiles: join(home, 'Files'),
  };
  for (const [name, value] of Object.entries(folders)) vi.stubEnv(name, value);
  return () => {
    vi.unstubAllEnvs();
    rmSync(home, { recursive: true });
  };
});

function install(path: string, script: string): void {
  mkdirSync(dirname(join(home, path)), { recursive: true });
  // A backslash is an ordinary character in a file name here, so "Files/mpv\mpv.exe" is one file
  // in the folder Files.
  writeFileSync(join(home, path), `#!/bin/sh\n${script}`, { mode: 0o755 });
}

function pretendToBe(system: string): void {
  const { platform } = process;
  // The property can't simply be assigned. Only code that reads it from now on sees the other
  // system; node:path has already chosen its rules.
  Object.defineProperty(process, 'platform', { value: system });
  onTestFinished(() => void Object.defineProperty(process, 'platform', { value: platform }));
}

/**
 * Paths are relative to the home, and the star stands for the random end of the folder's name.
 */
const socket = (folder: string) => `${folder}/tivox-player-*/socket`;
const mpv = '--idle=once --audio-fallback-to-null=yes';
const control = (folder: string) => `--extraintf=oldrc --rc-fake-tty --rc-unix=${socket(folder)}`;

// The last entry is the path as a user would set it, with ~ for the home. Without it the path is
// empty and the program has to be found by its known names.
it.each<[system: string, player: keyof typeof PLAYERS, installed: string, command: string, named?: string]>([
  ['linux', 'mpv', 'bin/mpv', `${mpv} --own --input-ipc-server=${socket('tmp')}`],
  ['linux', 'vlc', 'bin/vlc', `--own --no-one-instance ${control('tmp')}`],
  ['linux', 'vlc', 'snap/bin/vlc', `--own --no-one-instance ${control('snap/vlc/common')}`, '~/snap/bin/vlc'],
  [
    'linux',
    'mpv',
    '.local/share/flatpak/exports/bin/io.mpv.Mpv',
    `${mpv} --own --input-ipc-server=${socket('.var/app/io.mpv.Mpv')}`,
  ],
  ['darwin', 'vlc', 'Applications/VLC.app/Contents/MacOS/VLC', `--own ${control('tmp')}`],
  ['darwin', 'vlc', 'My apps/VLC.app/Contents/MacOS/VLC', `--own ${control('tmp')}`, "'~/My apps/VLC.app/'"],
  ['win32', 'mpv', 'Files/mpv\\mpv.exe', `${mpv} --own --input-ipc-server=\\\\.\\pipe\\tivox-player-*`],
  [
    'win32',
    'vlc',
    'Files/VideoLAN\\VLC\\vlc.exe',
    '--own --no-one-instance --extraintf=http --http-host=127.0.0.1 --http-port=* --http-password=*',
  ],
  [
    'win32',
    'vlc',
    'Own files/vlc.exe',
    '--own --no-one-instance --extraintf=http --http-host=127.0.0.1 --http-port=* --http-password=*',
    '"~/Own files/vlc.exe"',
  ],
])('on %s starts %s at %s with %s', async (system, player, installed, command, named = '') => {
  // The script notes its arguments in the home. Its code is not 1, since after a 1 the program is
  // started once more to hear its complaint.
  install(installed, 'printf "%s " "$@" > "$HOME/said"; exit 3');
  pretendToBe(system);
  await expect(
    new PLAYERS[player](named.replace('~', home), ['--own']).play(stream, () => {}),
  ).rejects.toThrow();
  const said = readFileSync(join(home, 'said'), 'utf8').trim();
  // The home, the folder's random end, the port and the password differ with each run, so they are
  // taken out before comparing.
  expect(
    said
      .replaceAll(`${home}/`, '')
      .replace(/(tivox-player-)\w+/, '$1*')
      .replaceAll(/(port|password)=\w+/g, '$1=*'),
  ).toBe(command);
  // Searched in depth, since the folder lies elsewhere for a snap or a flatpak than for other
  // programs.
  expect(
    readdirSync(home, { recursive: true }).filter((name) => String(name).includes('tivox-player')),
  ).toEqual([]);
});

it.each<[keyof typeof PLAYERS, string]>([
  ['mpv', 'Error parsing option hwdecc (option not found)'],
  ['vlc', "vlc: unknown option or missing mandatory argument \\`--hwdecc=no'"],
])('names the option that %s refuses', async (player, complaint) => {
  // Code 1 leads to a second start whose output is read; what the first one says is ignored. The
  // option's name is then cut out of the complaint.
  install(`bin/${player}`, `echo "${complaint}" >&2; exit 1`);
  const refusal = new PLAYERS[player]('', ['--hwdecc=no']).play(stream, () => {});
  await expect(refusal).rejects.toThrow(': the option hwdecc is refused');
});
