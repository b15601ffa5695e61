/** A piece of a channel may be missing on its server, and the next ones be there. */
const MOST_MISSING = 5;
const DENIED: ReadonlySet<number> = new Set([401, 403]);

/** Tells when it is no use asking a server again. The libraries would, each in its own way and without a word. */
export class Refusals {
  private count = 0;

  /** Takes the status of an answer that was none. A server that is away or busy may come back. */
  isFinal(status: number): boolean {
    if (status < 400 || status >= 500) return false;
    this.count += 1;
    return this.count > (DENIED.has(status) ? 1 : MOST_MISSING);
  }

  forget(): void {
    this.count = 0;
  }
}
