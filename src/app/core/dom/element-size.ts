export interface ElementSize {
  width: number;
  height: number;
}

/**
 * Reports the border-box size of an element now and whenever it changes, until the returned function is called.
 * Reports nothing where the browser cannot observe sizes.
 */
export function observeElementSize(element: Element, report: (size: ElementSize) => void): () => void {
  if (typeof ResizeObserver === 'undefined') return () => undefined;
  const observer = new ResizeObserver((entries) => {
    const entry = entries.at(-1);
    if (!entry) return;
    const [box] = entry.borderBoxSize ?? [];
    report(
      box
        ? { width: box.inlineSize, height: box.blockSize }
        : { width: entry.contentRect.width, height: entry.contentRect.height },
    );
  });
  observer.observe(element, { box: 'border-box' });
  return () => observer.disconnect();
}
