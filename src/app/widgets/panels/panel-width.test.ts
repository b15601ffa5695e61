/*
 * Checks which key a width is read from, how it is bounded and what a read leaves behind, since
 * reading also writes.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { readPanelWidth, savePanelWidth } from './panel-width';

const BOUNDS = { min: 200, max: 600 };

beforeEach(() => localStorage.clear());

describe('readPanelWidth', () => {
  // A key is trimmed, and '350px' is read as 350 and written back as '350'. An older key is
  // emptied only if its width was taken over. Text that is no number ends the read before anything
  // is written, even if an older key holds a usable width.
  it.each([
    { what: 'nothing stored', key: '', stored: {}, width: null, left: {} },
    {
      what: 'a key of its own',
      key: ' live-width ',
      stored: { 'live-width': '350px', 'sidebar-width': '300' },
      width: 350,
      left: { 'live-width': '350', 'sidebar-width': '300' },
    },
    {
      what: 'a width under an older key',
      key: 'workspace-context-panel-width',
      stored: { 'workspace-context-panel-width': '350' },
      width: 350,
      left: { 'sidebar-width': '350' },
    },
    {
      what: 'the shared width before an older one',
      key: 'workspace-context-panel-width',
      stored: { 'workspace-context-panel-width': '350', 'sidebar-width': '300' },
      width: 300,
      left: { 'workspace-context-panel-width': '350', 'sidebar-width': '300' },
    },
    {
      what: 'a width out of bounds',
      key: '',
      stored: { 'sidebar-width': '9999' },
      width: 600,
      left: { 'sidebar-width': '600' },
    },
    {
      what: 'something else than a width',
      key: 'downloads-sidebar-width',
      stored: { 'sidebar-width': 'wide', 'downloads-sidebar-width': '350' },
      width: null,
      left: { 'sidebar-width': 'wide', 'downloads-sidebar-width': '350' },
    },
  ])('reads $what', ({ key, stored, width, left }) => {
    for (const [name, text] of Object.entries(stored)) localStorage.setItem(name, text);
    expect(readPanelWidth(key, BOUNDS)).toBe(width);
    // Compares the whole storage, so that an entry left over or removed by mistake shows too.
    expect({ ...localStorage }).toEqual(left);
  });

  it('gives panels without a key of their own the same width', () => {
    // An older key and an empty one lead to the same entry.
    savePanelWidth('downloads-sidebar-width', 420);
    expect(readPanelWidth('', BOUNDS)).toBe(420);
  });
});
