import { accessSync, constants, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, delimiter, extname, join } from 'node:path';

/**
 * The program that the user named, by its path or as on PATH; else the first of these. Where installers put nothing on
 * PATH, names are apps (`VLC.app`) and paths in the usual folders (`VideoLAN\VLC\vlc.exe`).
 */
export function findProgram(names: readonly string[], named = ''): string | undefined {
  // Explorer and Finder copy paths in quotes.
  const chosen = named.trim().replace(/^(["'])(.*)\1$/, '$2');
  const folders = /[/\\]/.test(chosen) ? [''] : programFolders();
  return (chosen ? [chosen] : names)
    .flatMap((name) => folders.map((folder) => fileOf(join(folder, name))))
    .find(isProgram);
}

function programFolders(): string[] {
  const { PATH, ProgramFiles, LocalAppData, 'ProgramFiles(x86)': olderFiles } = process.env;
  const home = homedir();
  const usual: Partial<Record<NodeJS.Platform, (string | undefined)[]>> = {
    linux: ['/snap/bin', '/var/lib/flatpak/exports/bin', join(home, '.local/share/flatpak/exports/bin')],
    darwin: [
      '/Applications',
      join(home, 'Applications'),
      '/opt/homebrew/bin',
      '/usr/local/bin',
      '/opt/local/bin',
    ],
    win32: [ProgramFiles, olderFiles, LocalAppData],
  };
  return [...(PATH ?? '').split(delimiter), ...(usual[process.platform] ?? [])].filter(
    (folder): folder is string => Boolean(folder),
  );
}

/** The program of an app has the app's name. */
function fileOf(path: string): string {
  const app = path.replace(/\/+$/, '');
  if (app.endsWith('.app')) return join(app, 'Contents', 'MacOS', basename(app, '.app'));
  return process.platform === 'win32' && !extname(path) ? `${path}.exe` : path;
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}
