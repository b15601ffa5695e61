/** Never comes when the signal was aborted before. */
export function nextEvent(target: EventTarget, name: string, signal: AbortSignal): Promise<unknown> {
  return new Promise((resolve) => target.addEventListener(name, resolve, { once: true, signal }));
}
