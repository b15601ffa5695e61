/**
 * Runs in the page. Keeps away what Chromium offers around it: its menu, but for texts, and its keys for windows, tabs,
 * bookmarks and the like.
 */
export function hideBrowser(): void {
  addEventListener('contextmenu', (event) => {
    const isText =
      event.target instanceof Element && event.target.closest('input, textarea, [contenteditable]');
    if (!isText && getSelection()?.type !== 'Range') event.preventDefault();
  });
  addEventListener('keydown', (event) => {
    // The second is the letter's place, for keyboards without Latin letters.
    const isBrowserKey = [event.key, event.code].some((key) => /^(?:Key)?[dhjnopstu]$/i.test(key));
    if (isBrowserKey && (event.ctrlKey || event.metaKey) && !event.altKey) event.preventDefault();
  });
}
