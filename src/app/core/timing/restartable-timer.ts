/** One pending action: each start replaces the one before. Whoever owns the timer stops it at the end. */
export class RestartableTimer {
  private timer?: ReturnType<typeof setTimeout>;

  get isPending(): boolean {
    return this.timer !== undefined;
  }

  start(delayMs: number, action: () => void): void {
    this.stop();
    this.timer = setTimeout(() => {
      this.timer = undefined;
      action();
    }, delayMs);
  }

  stop(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
  }
}
