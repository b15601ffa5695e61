// What the program uses and some browsers of `.browserslistrc` lack. `main.ts` loads it in these alone.
import 'core-js/modules/es.array.to-reversed';
import 'core-js/modules/es.array.to-sorted';
import 'core-js/modules/es.map.group-by';
import 'core-js/modules/es.object.group-by';
import 'core-js/modules/es.promise.with-resolvers';
import 'core-js/modules/web.url.can-parse';
import 'core-js/modules/web.url.parse';

AbortSignal.any ??= (signals) => {
  const any = new AbortController();
  for (const signal of signals) {
    const abort = (): void => any.abort(signal.reason);
    if (signal.aborted) abort();
    else signal.addEventListener('abort', abort, { signal: any.signal });
  }
  return any.signal;
};
