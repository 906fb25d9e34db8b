// Test fixture: a simulated character with its model.
import { ITEMS } from '#content/stock/items.ts';
import { V } from '#core/vector.ts';
import { type Bone, Mesh, type Object3D, SkinnedMesh } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { WalkingWorld } from '#simulation/characterEntity/testing/walkingWorld.ts';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { placeBody } from '../../../presentation/placeBody.ts';
import type { CharacterModel } from '../characterModel.ts';
import type { Joint } from '../figure/joints.ts';
import { makeCharacterModel } from '../makeCharacterModel.ts';
import { followLean } from '../motion/shownLean.ts';

export const STEP = 1 / 60;

export class RenderedCharacter {
  readonly world: WalkingWorld;
  readonly character: Character;
  readonly model: CharacterModel;
  readonly #bones = new Map<string, Object3D>();

  constructor(map: BuiltMap = kitMap(() => {}), x = 0, variation = 0, modelId = 'casual') {
    this.world = new WalkingWorld(map);
    this.world.presentation.character = () => makeCharacterModel(0x4f6d8a, [], modelId, variation);
    this.character = this.world.character(x);
    this.model = this.character.model as CharacterModel;
    this.model.group.traverse((node) => {
      if ((node as Partial<Bone>).isBone) this.#bones.set(node.name, node);
    });
  }

  /** Runs one simulation step and animates the model. */
  step(input: Partial<CharacterInput> = {}, dt = STEP): this {
    this.world.act(this.character, dt, input, dt);
    return this.draw(dt);
  }

  act(seconds: number, input: Partial<CharacterInput> = {}): this {
    for (let n = Math.round(seconds / STEP); n > 0; n--) this.step(input);
    return this;
  }

  draw(dt = STEP): this {
    followLean(this.character, dt);
    placeBody(this.character);
    this.model.updateWeaponPose?.(this.character);
    this.model.updateAnimation?.(dt, this.character, this.world.time);
    this.model.group.updateWorldMatrix(true, true);
    return this;
  }

  /** World position of a point in a joint's local space. */
  at(joint: Joint, x = 0, y = 0, z = 0): V {
    const bone = this.#bones.get(joint);
    if (!bone) throw new Error(`There is no joint ${joint}`);
    return new V(x, y, z).applyMatrix4(bone.matrixWorld);
  }

  /** Puts a stock item into the hand. */
  hold(id: string): this {
    const def = ITEMS[id];
    if (!def) throw new Error(`There is no item ${id}`);
    this.character.heldOverride = { id, def, ammo: 1, count: 1 };
    this.model.setHeld(def.model, [], def);
    return this;
  }

  /** World positions of the vertices of the visible meshes; with a joint, of those that mainly follow it. */
  vertices(joint?: Joint): V[] {
    const found: V[] = [];
    this.model.group.updateMatrixWorld(true);
    this.model.group.traverseVisible((mesh) => {
      if (!(mesh instanceof Mesh)) return;
      const skin = mesh instanceof SkinnedMesh ? mesh : undefined;
      skin?.skeleton.update();
      const { position, skinIndex, skinWeight } = mesh.geometry.attributes;
      const bone = skin?.skeleton.bones.findIndex(({ name }) => name === joint);
      for (let i = 0; i < (position?.count ?? 0); i++) {
        const follows = [0, 1, 2, 3].some(
          (n) => skinIndex?.getComponent(i, n) === bone && (skinWeight?.getComponent(i, n) ?? 0) > 0.5,
        );
        if (joint === undefined || follows)
          found.push(mesh.getVertexPosition(i, new V()).applyMatrix4(mesh.matrixWorld));
      }
    });
    return found;
  }

  /** World positions of the heel, ball and tip of a sole. */
  soles(side: 'L' | 'R'): V[] {
    return [
      this.at(`Foot${side}`, 0, -0.095, -0.06),
      this.at(`Foot${side}`, 0, -0.095, 0.12),
      this.at(`Toes${side}`, 0, -0.025, 0.05),
    ];
  }
}
