/** Things that live for some seconds. Those whose time is over serve again, so that nothing becomes garbage. */
export class ShortLived<Thing extends { life: number }> {
  /** The oldest comes first. */
  readonly list: Thing[] = [];
  readonly most: number;
  readonly #make: () => Thing;
  readonly #spare: Thing[] = [];

  constructor(most: number, make: () => Thing) {
    this.most = most;
    this.#make = make;
  }

  /** One more, to be filled in; nothing when there are enough. */
  add(): Thing | undefined {
    if (this.list.length >= this.most) return undefined;
    const thing = this.#spare.pop() ?? this.#make();
    this.list.push(thing);
    return thing;
  }

  /** Lets time pass, and drops those whose life is over. */
  age(dt: number): void {
    const { list } = this;
    let kept = 0;
    for (const thing of list) {
      thing.life -= dt;
      if (thing.life > 0) list[kept++] = thing;
      else this.#spare.push(thing);
    }
    list.length = kept;
  }

  clear(): void {
    for (const thing of this.list) this.#spare.push(thing);
    this.list.length = 0;
  }
}
