/**
 * Supplies newer built-in functions where the browser has none. addMissingFunctions() passes them
 * per target to this function, which defines only names that are not there yet, so native versions
 * stay in use. They are defined as not enumerable, like real built-ins. It has to run before the
 * first code that calls one of them.
 */
function add<T extends object, K extends keyof T>(target: T, functions: Pick<T, K>): void {
  for (const [name, value] of Object.entries(functions))
    // Nobody meets them who goes through the keys of a list.
    if (!(name in target)) Object.defineProperty(target, name, { value, writable: true, configurable: true });
}

function parseUrl(address: string | URL, base?: string | URL): URL | null {
  try {
    return new URL(address, base);
  } catch {
    return null;
  }
}

/**
 * Keys keep the order in which they first appear, and items their order within a group: 1, 2, 3
 * keyed by n % 2 give 1 → [1, 3] and 0 → [2].
 */
function groupInMap<K, T>(items: Iterable<T>, keyOf: (item: T, index: number) => K): Map<K, T[]> {
  const groups = new Map<K, T[]>();
  let index = 0;
  for (const item of items) {
    const key = keyOf(item, index++);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
}

/** What the program uses and some browsers of `.browserslistrc` lack. Only these load it. */
export function addMissingFunctions(): void {
  add(URL, { parse: parseUrl, canParse: (address, base) => parseUrl(address, base) !== null });

  add(Map, { groupBy: groupInMap });

  add(Object, {
    // Without a prototype, looking up a group such as 'toString' finds nothing inherited.
    groupBy: <K extends PropertyKey, T>(items: Iterable<T>, keyOf: (item: T, index: number) => K) =>
      Object.assign(Object.create(null), Object.fromEntries(groupInMap(items, keyOf))) as Partial<
        Record<K, T[]>
      >,
  });

  add(Array.prototype as unknown[], {
    // Sorts a copy, as callers rely on their list staying as it was.
    toSorted(this: unknown[], compare) {
      return [...this].sort(compare);
    },
    toReversed(this: unknown[]) {
      return [...this].reverse();
    },
  });

  add(Promise, {
    withResolvers<T>() {
      let resolve!: (value: T | PromiseLike<T>) => void;
      let reject!: (reason?: unknown) => void;
      // The function given to a Promise runs at once, so both variables are set before the return.
      const promise = new Promise<T>((...functions) => ([resolve, reject] = functions));
      return { promise, resolve, reject };
    },
  });

  add(AbortSignal, {
    any(signals) {
      // The first abort wins with its reason, since later calls change nothing. Passing any.signal
      // to the listeners removes them from the other signals at that moment.
      const any = new AbortController();
      for (const signal of signals) {
        const abort = (): void => any.abort(signal.reason);
        if (signal.aborted) abort();
        else signal.addEventListener('abort', abort, { signal: any.signal });
      }
      return any.signal;
    },
  });
}
