interface KeyTaker {
  isAvailable(): boolean;
}

/** Of several players on the page one gets the keys: the one used last, else the newest that takes any. */
export class PlaybackKeyOwners {
  private readonly players = new Set<KeyTaker>();
  private active?: KeyTaker;

  add(player: KeyTaker): void {
    this.players.add(player);
    this.active ??= player;
  }

  activate(player: KeyTaker): void {
    if (this.players.has(player)) this.active = player;
  }

  remove(player: KeyTaker): void {
    this.players.delete(player);
    if (this.active === player) this.active = [...this.players].at(-1);
  }

  isOwner(player: KeyTaker): boolean {
    if (!this.active?.isAvailable()) this.active = [...this.players].findLast((one) => one.isAvailable());
    return this.active === player;
  }
}
