import { computed, signal } from '@angular/core';

type Load = () => Promise<void>;

/**
 * Reads a list of the desktop host, one request at a time. Whoever asks meanwhile gets what one more request brings,
 * however many they are.
 */
export class ListLoadState {
  private readonly state = signal({ isLoading: false, hasLoaded: false, isAuthoritative: false });
  private active?: Promise<void>;
  private next?: Promise<void>;

  readonly isLoading = computed(() => this.state().isLoading);
  /** Also after a failure. */
  readonly hasLoaded = computed(() => this.state().hasLoaded);
  /** Whether the list is the host's, not one from before a failure. */
  readonly hasAuthoritativeList = computed(() => this.state().isAuthoritative);

  /** Resolves, whatever came of it, when a request that began after this call has ended. */
  run(load: Load): Promise<void> {
    if (!this.active) return this.start(load);
    this.next ??= this.active.then(() => {
      this.next = undefined;
      return this.start(load);
    });
    return this.next;
  }

  private start(load: Load): Promise<void> {
    this.state.update((state) => ({ ...state, isLoading: true }));
    const ended = (isAuthoritative: boolean) => (): void => {
      this.active = undefined;
      this.state.set({ isLoading: this.next !== undefined, hasLoaded: true, isAuthoritative });
    };
    this.active = load().then(ended(true), ended(false));
    return this.active;
  }
}
