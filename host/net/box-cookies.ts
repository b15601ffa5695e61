const MOST_BOXES = 1000;
/** Of the cookies of one box. Servers refuse longer headers, and a portal may give new names for ever. */
const LONGEST_HEADER = 8192;

interface BoxAddress {
  url: string;
  macAddress: string;
}

/** Some portals give a box a cookie when it logs in, and know it by that. */
export class BoxCookies {
  readonly #boxes = new Map<string, Map<string, string>>();

  /** In the form of the header; empty when there are none. */
  of(box: BoxAddress): string {
    return toHeader(this.#boxes.get(keyOf(box)) ?? new Map());
  }

  /** Takes the `Set-Cookie` headers of an answer. */
  keep(box: BoxAddress, given: readonly string[] = []): void {
    if (given.length === 0) return;
    const key = keyOf(box);
    const cookies = this.#boxes.get(key) ?? new Map<string, string>();
    for (const cookie of given) {
      const [, name, value] = /^\s*([^=;\s]+)=([^;]*)/.exec(cookie) ?? [];
      // What the box says of itself counts.
      if (!name || OWN_COOKIES.has(name)) continue;
      cookies.delete(name);
      cookies.set(name, value.trim());
    }
    while (toHeader(cookies).length > LONGEST_HEADER) cookies.delete([...cookies.keys()][0]);
    this.#boxes.delete(key);
    this.#boxes.set(key, cookies);
    const [oldest] = this.#boxes.keys();
    if (this.#boxes.size > MOST_BOXES) this.#boxes.delete(oldest);
  }
}

const OWN_COOKIES: ReadonlySet<string> = new Set(['mac', 'stb_lang', 'timezone', '__cfduid']);

const toHeader = (cookies: ReadonlyMap<string, string>) =>
  [...cookies].map(([name, value]) => `${name}=${value}`).join('; ');

const keyOf = ({ url, macAddress }: BoxAddress) => `${new URL(url).host} ${macAddress.toUpperCase()}`;
