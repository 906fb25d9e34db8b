// Distance-based level of detail for characters: animation rate, shadow casting and visibility.
import { CHARACTER } from '#content/stock/character.ts';
import type { V } from '#core/vector.ts';
import { Mesh } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { followLean } from '../models/characters/motion/shownLean.ts';
import { turnShownYaw } from '../models/characters/motion/shownYaw.ts';
import { modelOf, placeBody } from './placeBody.ts';

/** In metres from the camera, along each horizontal axis. */
const MAX_DRAW_DISTANCE = 160;

/** Per-model LOD state. */
interface LodState {
  /** Seconds of animation not yet applied. */
  pending: number;
  /** Frames since the last animation update. */
  skipped: number;
  /** The boat that the last yaw was relative to. */
  boat: CharacterState['boat'];
}

export class CharacterLod {
  /** The camera position. */
  readonly #eye: V;
  readonly #lod = new WeakMap<CharacterModel, LodState>();

  constructor(eye: V) {
    this.#eye = eye;
  }

  /** Positions and animates a character. Distant ones animate less often, in longer steps. */
  pose(character: CharacterState, dt: number): void {
    const { state, boat } = character;
    const model = modelOf(character);
    const lod = this.#of(model);
    const isUpright = state === 'swim' || ((state === 'ground' || state === 'deck') && character.prone === 0);
    turnShownYaw(character, boat === lod.boat ? dt : Infinity, isUpright && isNpc(character));
    lod.boat = boat;
    followLean(character, dt);
    placeBody(character);
    // Shots originate at the gun, so pose it even when it isn't rendered.
    model.updateWeaponPose?.(character);
    // Only after this does the camera show or hide the viewer's own body.
    const isShown = model.group.visible || character.isViewer;
    if (character.ragdoll || !isShown || !model.updateAnimation) return;
    lod.pending += dt;
    if (!character.isViewer && this.#isFar(character) && ++lod.skipped < CHARACTER.animLod.every) return;
    const passed = lod.pending;
    lod.pending = lod.skipped = 0;
    model.updateAnimation(passed, character, character.world.time);
  }

  /** Updates visibility and shadow casting; characters within `shadowDistance` metres on both axes cast shadows. */
  updateVisibility(characters: readonly CharacterState[], shadowDistance: number): void {
    for (const character of characters) {
      const { x, z } = groundPosition(character);
      const away = Math.max(Math.abs(x - this.#eye.x), Math.abs(z - this.#eye.z));
      const model = modelOf(character);
      const { group } = model;
      const castsShadow = away < shadowDistance;
      // Not only on a change: items and gear put on since the last update have new meshes.
      (character.ragdoll ?? model).group.traverse((node) => {
        if (node instanceof Mesh) node.castShadow = castsShadow;
      });
      // Visibility of the dead, the viewer and vehicle occupants is managed elsewhere.
      if (!character.isViewer && character.alive && !character.inVehicle)
        group.visible = away < MAX_DRAW_DISTANCE;
    }
  }

  #isFar(character: CharacterState): boolean {
    const { x, z } = groundPosition(character);
    return Math.hypot(x - this.#eye.x, z - this.#eye.z) > CHARACTER.animLod.distance;
  }

  #of(model: CharacterModel): LodState {
    let lod = this.#lod.get(model);
    if (!lod) {
      // Without a first pose, its arms would hang beside its gun.
      lod = { pending: 0, skipped: CHARACTER.animLod.every, boat: undefined };
      this.#lod.set(model, lod);
    }
    return lod;
  }
}

/** A character aboard a boat uses the boat's position. */
const groundPosition = ({ aboard, boat, pos }: CharacterState): { x: number; z: number } =>
  aboard && boat ? boat.group.position : pos;

/** A replica has no brain on this machine. */
const isNpc = ({ brain, remote, isPlayer, isViewer }: CharacterState): boolean =>
  remote ? !isPlayer : brain !== undefined && !isViewer;
