const MOST_A_SECOND = 4;
/** So that the next click need not wait for what nobody waits for. */
const MOST_BACKGROUND_A_SECOND = 3;
/** A second, and some more: requests may come closer together at the portal than they were sent. */
const SECOND_MS = 1100;

/** Portals lock out boxes that ask too fast. Lets few requests begin within any second, the user's before others. */
class PortalGate {
  private readonly waiting = { user: [] as (() => void)[], background: [] as (() => void)[] };
  /** When the last requests began. */
  private starts: number[] = [];
  private timer?: ReturnType<typeof setTimeout>;

  /** Resolves when the request may be sent. */
  enter(isBackground = false): Promise<void> {
    return new Promise((resolve) => {
      this.waiting[isBackground ? 'background' : 'user'].push(resolve);
      this.admit();
    });
  }

  private admit(): void {
    clearTimeout(this.timer);
    const { user, background } = this.waiting;
    for (let next; (next = user.length > 0 ? user : background).length > 0;) {
      const now = performance.now();
      this.starts = this.starts.filter((start) => now - start < SECOND_MS);
      const most = next === user ? MOST_A_SECOND : MOST_BACKGROUND_A_SECOND;
      if (this.starts.length >= most) {
        // The one whose place becomes free.
        const start = this.starts[this.starts.length - most];
        this.timer = setTimeout(() => this.admit(), start + SECOND_MS - now);
        return;
      }
      this.starts.push(now);
      next.shift()?.();
    }
  }
}

/** One gate for each box at its portal. */
export class PortalGates {
  private readonly gates = new Map<string, PortalGate>();

  of({ url, macAddress }: { url: string; macAddress: string }): PortalGate {
    const host = URL.parse(url)?.host ?? url;
    const key = `${host} ${macAddress.trim().toUpperCase()}`;
    const gate = this.gates.get(key) ?? new PortalGate();
    this.gates.set(key, gate);
    return gate;
  }
}
