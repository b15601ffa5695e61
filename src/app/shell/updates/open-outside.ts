/** Opens a web page in a window of its own; in that of the program there is no way back. */
export function openOutside(url: string | undefined): void {
  if (url && /^https?:/i.test(url)) window.open(url, '_blank', 'noreferrer');
}
