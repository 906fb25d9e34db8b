// A stand-in for an NPC that fights without pause, for determinism tests and benchmarks.
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';

/** Attacks one character after another with the held item, and is never short of ammunition. */
export class Brawler {
  readonly c: Character;
  readonly #weapon: string;
  readonly #random: () => number;
  readonly #point = new V();

  constructor(character: Character, weapon: string, seed: number) {
    this.c = character;
    this.#weapon = weapon;
    this.#random = mulberry32(seed);
    character.carry('daypack', 1);
    if (weapon !== 'rock') character.give(weapon);
  }

  update(): void {
    const { c } = this;
    if (!c.canAttack()) return;
    const { def } = c.item;
    if (def.kind === 'gun' && c.reserveFor() === 0) c.carry(def.ammo, def.magazine);
    if (def.kind === 'throwable' && c.item.id !== this.#weapon) {
      c.carry(this.#weapon, 3);
      c.selectThrowable(this.#weapon);
    }
    const { characters } = c.world;
    characters[Math.floor(this.#random() * characters.length)]?.eyeWorld(this.#point);
    c.faceToward(this.#point);
    c.input.moveX = 2 * this.#random() - 1;
    c.input.moveY = this.#random() - 0.3;
    if (def.kind === 'throwable') c.attackAt(this.#point);
    else c.attack();
  }
}
