interface Ban {
  readonly id: number;
  readonly address: string;
  readonly name: string;
  readonly reason: string;
}

/** Banned addresses, until the server stops. */
export class BanList {
  #bans: readonly Ban[] = [];
  #lastId = 0;

  /** Returns the ban's id. */
  add(ban: Omit<Ban, 'id'>): number {
    this.#bans = [...this.#bans, { ...ban, id: ++this.#lastId }];
    return this.#lastId;
  }

  /** Returns whether there was such a ban. */
  remove(id: number): boolean {
    const before = this.#bans;
    this.#bans = before.filter((ban) => ban.id !== id);
    return this.#bans.length < before.length;
  }

  has(address: string): boolean {
    return this.#bans.some((ban) => ban.address === address);
  }

  /** Without the addresses. */
  list(): Omit<Ban, 'address'>[] {
    return this.#bans.map(({ id, name, reason }) => ({ id, name, reason }));
  }
}
