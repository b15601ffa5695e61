/**
 * Runs in the page. Keeps away what Chromium offers around it: its menu, but for texts, its keys for windows, tabs,
 * bookmarks and the like, and the addresses of links.
 */
export function hideBrowser(): void {
  addEventListener('contextmenu', (event) => {
    const isText =
      event.target instanceof Element && event.target.closest('input, textarea, [contenteditable]');
    if (!isText && getSelection()?.type !== 'Range') event.preventDefault();
  });
  addEventListener('keydown', (event) => {
    const { key, code, altKey, ctrlKey, metaKey, shiftKey } = event;
    // The second is the letter's place, for keyboards without Latin letters.
    const isLetter = [key, code].some((name) => /^(?:Key)?[dghjnopstu]$/i.test(name));
    const isChord = (ctrlKey || metaKey) && !altKey && (isLetter || (shiftKey && key === 'Delete'));
    // Its help, its search and a text cursor for pages.
    if (isChord || /^F[137]$/.test(key)) event.preventDefault();
  });
  // Links and pictures would come along with their addresses; text may.
  addEventListener('dragstart', (event) => {
    if (event.target instanceof Element) event.preventDefault();
  });

  // Chromium writes the address of a link that has the mouse or the focus over the corner of the page, but for one that
  // is none. The program's own links lead on without it.
  const nowhere = 'http://';
  let link: HTMLAnchorElement | null = null;
  let address = '';
  const onReached = ({ target }: Event): void => {
    if (link?.getAttribute('href') === nowhere) link.setAttribute('href', address);
    const reached = target instanceof Element ? target.closest<HTMLAnchorElement>('a[href]') : null;
    link = reached?.origin === location.origin ? reached : null;
    address = link?.getAttribute('href') ?? '';
    link?.setAttribute('href', nowhere);
  };
  // Other presses than a plain click would open it in a browser.
  const onPressed = (event: MouseEvent): void => {
    const isPlain =
      event.button === 0 && !event.ctrlKey && !event.metaKey && !event.shiftKey && !event.altKey;
    if (!isPlain && event.target instanceof Node && link?.contains(event.target)) event.preventDefault();
  };
  addEventListener('mouseover', onReached, { capture: true });
  addEventListener('focusin', onReached, { capture: true });
  addEventListener('click', onPressed);
  addEventListener('auxclick', onPressed);
}
