// The people of a world, as far as the camera matters to them: who moves how often, who casts a shadow, who is drawn.
import { CHARACTER } from '#content/stock/character.ts';
import type { V } from '#core/vector.ts';
import { Mesh } from '#scene/three.ts';
import type { Person } from '#simulation/characters/person.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { modelOf, placeBody } from './placeBody.ts';

/** Metres from the camera, along both axes of the ground. */
const MAX_DRAW = 160;

/** What the last pictures made of a body. */
interface Shown {
  /** Unknown before the first look. */
  castsShadow: boolean | undefined;
  /** Seconds by which the body has yet to move. */
  pending: number;
  /** Pictures since it moved. */
  skipped: number;
}

export class People {
  /** Where the camera is. */
  readonly #eye: V;
  readonly #shown = new WeakMap<CharacterModel, Shown>();

  constructor(eye: V) {
    this.#eye = eye;
  }

  /** Shows somebody as they are now. Far away the body moves in fewer and longer steps. */
  pose(person: Person, dt: number): void {
    placeBody(person);
    const model = modelOf(person);
    // The gun in its hands is where shots come from, drawn or not.
    model.updateWeaponPose?.(person);
    if (person.ragdoll || !model.group.visible || !model.updateAnimation) return;
    const shown = this.#of(model);
    shown.pending += dt;
    if (!person.isViewer && this.#isFar(person) && ++shown.skipped < CHARACTER.animLod.every) return;
    const passed = shown.pending;
    shown.pending = shown.skipped = 0;
    model.updateAnimation(passed, person, person.world.time);
  }

  /** Decides who is drawn, and who casts a shadow: people within `reach` metres along both axes. */
  sort(people: readonly Person[], reach: number): void {
    for (const person of people) {
      const { x, z } = groundPlace(person);
      const away = Math.max(Math.abs(x - this.#eye.x), Math.abs(z - this.#eye.z));
      const model = modelOf(person);
      const { group } = model;
      const shown = this.#of(model);
      const castsShadow = away < reach;
      if (shown.castsShadow !== castsShadow) {
        shown.castsShadow = castsShadow;
        group.traverse((node) => {
          if (node instanceof Mesh) node.castShadow = castsShadow;
        });
      }
      // The dead, the player and who sits in a vehicle are shown or hidden by others.
      if (!person.isViewer && person.alive && !person.inVehicle) group.visible = away < MAX_DRAW;
    }
  }

  #isFar(person: Person): boolean {
    const { x, z } = groundPlace(person);
    return Math.hypot(x - this.#eye.x, z - this.#eye.z) > CHARACTER.animLod.distance;
  }

  #of(model: CharacterModel): Shown {
    let shown = this.#shown.get(model);
    if (!shown) {
      shown = { castsShadow: undefined, pending: 0, skipped: 0 };
      this.#shown.set(model, shown);
    }
    return shown;
  }
}

/** Whoever is aboard a boat is where the boat is. */
const groundPlace = ({ aboard, boat, pos }: Person): { x: number; z: number } =>
  aboard && boat ? boat.group.position : pos;
