import { hostLog } from './host-log.ts';

interface Step {
  name: string;
  end: () => unknown;
  mostMs: number;
}

/** Ends what was started, last first. What takes too long is left behind. */
export class Shutdown {
  readonly #steps: Step[] = [];
  #running: Promise<void> | undefined;

  /** Remembers how to end `name`, which has just been started. */
  add(name: string, end: () => unknown, mostMs = 2000): void {
    this.#steps.push({ name, end, mostMs });
  }

  run(): Promise<void> {
    return (this.#running ??= this.#endAll());
  }

  async #endAll(): Promise<void> {
    for (const step of this.#steps.reverse()) {
      const late = Promise.withResolvers<never>();
      const timer = setTimeout(() => late.reject(new Error('It took too long')), step.mostMs);
      try {
        await Promise.race([late.promise, step.end()]);
      } catch (error) {
        hostLog.error(`Ending ${step.name} failed`, error);
      } finally {
        clearTimeout(timer);
      }
    }
  }
}
