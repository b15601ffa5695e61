import { AsyncSubject, type Observable } from 'rxjs';

/**
 * The outcome of work that has begun already, as one value and the end, for whoever subscribes and whenever. A
 * failure that nobody asks for is no unhandled error.
 */
export function resultOf<T>(work: Promise<T>): Observable<T> {
  const result = new AsyncSubject<T>();
  work.then(
    (value) => {
      result.next(value);
      result.complete();
    },
    (error: unknown) => result.error(error),
  );
  return result.asObservable();
}
