/**
 * The framework begins to listen to the document when its video is there, and never stops: every player that ever was
 * would stay in memory. Here these listeners end with the signal.
 */
export function endDocumentListeners(video: HTMLVideoElement, signal: AbortSignal): void {
  const listen = document.addEventListener.bind(document);
  const listenUntilEnd = (name: string, listener: EventListener): void => listen(name, listener, { signal });
  const begin = (): void => void Object.assign(document, { addEventListener: listenUntilEnd });
  const end = (): boolean => Reflect.deleteProperty(document, 'addEventListener');
  // One comes before the framework's own listener, the other after it.
  video.addEventListener('loadedmetadata', begin, { capture: true, once: true, signal });
  video.addEventListener('loadedmetadata', end, { once: true });
}
