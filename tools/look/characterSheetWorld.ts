// Real characters on an empty map, for contact sheets of poses and animations.
import type { CharacterModel } from '#client/models/characters/characterModel.ts';
import { makeCharacterModel } from '#client/models/characters/makeCharacterModel.ts';
import { placeBody } from '#client/presentation/placeBody.ts';
import { ITEMS } from '#content/stock/items.ts';
import { OUTFITS } from '#content/stock/outfits.ts';
import { mulberry32 } from '#core/random.ts';
import type { Object3D } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { WalkingWorld } from '#simulation/characterEntity/testing/walkingWorld.ts';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';
import { rollOutfit, wornLook } from '#simulation/inventory/dressing.ts';
import type { ItemInstance } from '#simulation/inventory/item.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';

const STEP_SECONDS = 1 / 60;

/** The look of a character that wears these items. */
export function lookOf(items: readonly ItemInstance[]) {
  // Clothing is keyed by the slot it fills, so of two garments for the same slot the later one
  // wins.
  const slots = Object.fromEntries(
    items.map((item) => [item.def.kind === 'clothing' ? item.def.equip : '', item]),
  );
  return wornLook({ slots }, {});
}

/**
 * The same seed gives the same outfit every time; seed 2 starts the generator at 159.
 */
export const civilian = (seed: number) => lookOf(rollOutfit(OUTFITS.civilian, mulberry32(seed * 77 + 5)));

const modelOf = ({ model }: Character): CharacterModel => model as CharacterModel;

/**
 * Adds, poses and steps characters whose models hang in the given scene. Only those made through
 * `add` are moved and drawn by `run`.
 */
export class CharacterSheetWorld extends WalkingWorld {
  /** The model of the characters that are added from now on. */
  modelId = 'casual';
  /**
   * The input that each character repeats on every unfrozen step, in the order of adding.
   */
  readonly #actors = new Map<Character, Partial<CharacterInput>>();
  #next = 0;

  constructor(scene: Object3D, map: BuiltMap = kitMap(() => {}, { heightAt: () => 0 })) {
    super(map);
    scene.add(this.scene);
    // Reads `modelId` and `#next` when a model is made, not now, which is why both can change
    // between characters.
    this.presentation.character = () => makeCharacterModel(0x4f6d8a, [], this.modelId, this.#next);
  }

  /** Adds a character; `variation` seeds its face and outfit, and 0 is the default look. */
  add(x = 0, z = 0, yaw = 0, variation = 0, y = 0): Character {
    // Must be set before the character is created, because the model factory picks it up from
    // here.
    this.#next = variation;
    const character = this.character(x, z, y);
    character.yaw = yaw;
    // Keeps the output deterministic.
    Object.assign(character, { activityK: (variation * 1.7) % 6 });
    if (variation) modelOf(character).setLook(civilian(variation));
    // Starts with an empty input, so the character is simulated but gets no commands until
    // `setInput`.
    this.#actors.set(character, {});
    return character;
  }

  /**
   * Replaces the former input instead of merging with it: to crawl, a lying character needs
   * `prone` again beside `moveY`.
   */
  setInput(character: Character, input: Partial<CharacterInput>): void {
    this.#actors.set(character, input);
  }

  hold(character: Character, id: string): void {
    const def = ITEMS[id];
    if (!def) throw new Error(`There is no item ${id}`);
    // The simulation and the model each keep their own idea of the held item, so both are told.
    character.heldOverride = { id, def, ammo: 5, count: 1 };
    modelOf(character).setHeld(def.model, [], def);
  }

  /** Applies each character's input for `seconds`; with `frozen`, only the animations advance. */
  run(seconds: number, { frozen = false } = {}): void {
    // Rounds to whole steps: 1.5 seconds make 90, and 0 makes none, so nothing is redrawn.
    for (let n = Math.round(seconds / STEP_SECONDS); n > 0; n--) {
      this.time += STEP_SECONDS;
      for (const [character, input] of this.#actors) {
        if (!frozen) {
          // Put back after `act`, so the clock moves by one step per round of the loop, however
          // many characters there are.
          const time = this.time;
          this.act(character, STEP_SECONDS, input);
          this.time = time;
        }
        // Drawn on each step rather than once at the end, because the animations advance by `dt`.
        this.draw(character, STEP_SECONDS);
      }
    }
  }

  draw(character: Character, dt: number): void {
    // Called without their object, so a model's functions must not rely on `this`. A model may
    // lack either of them.
    const { updateWeaponPose, updateAnimation } = modelOf(character);
    placeBody(character);
    updateWeaponPose?.(character);
    updateAnimation?.(dt, character, this.time);
  }
}
