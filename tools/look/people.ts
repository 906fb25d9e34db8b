// People for pictures: real characters on a map without anybody else, drawn as the game draws them.
import type { CharacterModel } from '#client/models/characters/characterModel.ts';
import { makeCharacterModel } from '#client/models/characters/makeCharacterModel.ts';
import { placeBody } from '#client/presentation/placeBody.ts';
import { ITEMS } from '#content/stock/items.ts';
import { OUTFITS } from '#content/stock/outfits.ts';
import { mulberry32 } from '#core/random.ts';
import type { Object3D } from '#scene/three.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { CharacterInput } from '#simulation/characters/characterInput.ts';
import { WalkingWorld } from '#simulation/characters/testing/walkingWorld.ts';
import { rollOutfit, wornLook } from '#simulation/inventory/dressing.ts';
import type { ItemInstance } from '#simulation/inventory/item.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';

const STEP = 1 / 60;

/** What somebody wears who put on these items. */
export function lookOf(items: readonly ItemInstance[]) {
  const slots = Object.fromEntries(
    items.map((item) => [item.def.kind === 'clothing' ? item.def.equip : '', item]),
  );
  return wornLook({ slots }, {});
}

export const civilian = (seed: number) => lookOf(rollOutfit(OUTFITS.civilian, mulberry32(seed * 77 + 5)));

const modelOf = ({ model }: Character): CharacterModel => model as CharacterModel;

export class PeopleWorld extends WalkingWorld {
  readonly #people = new Map<Character, Partial<CharacterInput>>();
  #next = 0;

  constructor(scene: Object3D, map: BuiltMap = kitMap(() => {}, { heightAt: () => 0 })) {
    super(map);
    scene.add(this.scene);
    this.presentation.character = () => makeCharacterModel(0x4f6d8a, [], 'casual', this.#next);
  }

  /** Somebody of that number, in clothes of their own; nobody in particular without one. */
  add(x = 0, z = 0, yaw = 0, variation = 0, y = 0): Character {
    this.#next = variation;
    const person = this.person(x, z, y);
    person.yaw = yaw;
    // Pictures are the same every time.
    Object.assign(person, { activityK: (variation * 1.7) % 6 });
    if (variation) modelOf(person).setLook(civilian(variation));
    this.#people.set(person, {});
    return person;
  }

  want(person: Character, input: Partial<CharacterInput>): void {
    this.#people.set(person, input);
  }

  hold(person: Character, id: string): void {
    const def = ITEMS[id];
    if (!def) throw new Error(`There is no item ${id}`);
    person.heldOverride = { id, def, ammo: 5, count: 1 };
    modelOf(person).setHeld(def.model, [], def);
  }

  /** Lets everybody do what they want for some seconds; those who are frozen stay in the moment. */
  run(seconds: number, { frozen = false } = {}): void {
    for (let n = Math.round(seconds / STEP); n > 0; n--) {
      this.time += STEP;
      for (const [person, input] of this.#people) {
        if (!frozen) {
          const time = this.time;
          this.act(person, STEP, input);
          this.time = time;
        }
        this.draw(person, STEP);
      }
    }
  }

  draw(person: Character, dt: number): void {
    const { updateWeaponPose, updateAnimation } = modelOf(person);
    placeBody(person);
    updateWeaponPose?.(person);
    updateAnimation?.(dt, person, this.time);
  }
}
