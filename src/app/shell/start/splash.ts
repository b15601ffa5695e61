// The splash is part of index.html and covers the window until there is something to see.

const splash = (): HTMLElement | null => document.getElementById('initial-splash');

/** Goes with the next frame, which already shows what is behind. */
export function removeSplash(): void {
  requestAnimationFrame(() => splash()?.remove());
}

/** Likewise, but a failure of the start brings it back, or keeps it. */
export function hideSplash(): void {
  requestAnimationFrame(() => splash()?.classList.add('hidden'));
}

/** Offers to load the program again. Answers false when the splash is gone. */
export function showStartFailure(): boolean {
  splash()?.classList.add('failed');
  return splash() !== null;
}
