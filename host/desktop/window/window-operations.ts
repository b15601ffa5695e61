/*
 * Answers two requests of the pages through their window: to toggle the full screen, and to tell
 * the path of a chosen file. The path takes two steps, as DevTools must first have a handle of the
 * file's object before it can say where that lies.
 */
import type { PlaylistFileOperations } from '../../../common/bridge/portal-operations.ts';
import type { WindowOperations } from '../../../common/bridge/shell-operations.ts';
import type { HostOperations } from '../bridge/host-operation.ts';
import { CHOSEN_FILES } from '../bridge/page-bridge.ts';
import type { AppWindow } from './app-window.ts';

type Operations = Pick<WindowOperations, 'toggleFullScreenWindow'> &
  Pick<PlaylistFileOperations, 'getPathForFile'>;

export function windowOperations(window: AppWindow): HostOperations<Operations> {
  return {
    toggleFullScreenWindow: () => window.toggleFullScreen(),
    getPathForFile: (file) => pathOfFile(window, file),
  };
}

/** A page names a file by a number, and DevTools knows where it lies. */
async function pathOfFile({ page }: AppWindow, file: unknown): Promise<string | null> {
  // `Number` keeps the page's value from bringing code of its own into the expression.
  const { result } = await page.send<{ result: { objectId?: string } }>('Runtime.evaluate', {
    expression: `window[Symbol.for(${JSON.stringify(CHOSEN_FILES)})].get(${Number(file)})`,
  });
  // Values such as undefined come without a handle.
  if (!result.objectId) return null;
  const { path } = await page.send<{ path: string }>('DOM.getFileInfo', { objectId: result.objectId });
  return path || null;
}
