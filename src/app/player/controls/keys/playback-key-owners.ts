interface KeyTaker {
  isAvailable(): boolean;
}

/** Of several players on the page one gets the keys: the one used last, else the newest that takes any. */
export class PlaybackKeyOwners<Player extends KeyTaker> {
  private readonly players = new Set<Player>();
  private active?: Player;

  add(player: Player): void {
    this.players.add(player);
    this.active ??= player;
  }

  activate(player: Player): void {
    if (this.players.has(player)) this.active = player;
  }

  remove(player: Player): void {
    this.players.delete(player);
    if (this.active === player) this.active = [...this.players].at(-1);
  }

  isOwner(player: Player): boolean {
    if (!this.active?.isAvailable()) this.active = [...this.players].findLast((one) => one.isAvailable());
    return this.active === player;
  }
}
