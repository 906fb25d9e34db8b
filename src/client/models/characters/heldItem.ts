// A character's held item: guns follow the simulation's gun pose, other items are parented to the right palm.
import { TOOL_MODELS } from '#content/documents/creatorTool.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Group, Matrix4, Mesh, type Object3D, Quaternion } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { placeHeldGun } from '#simulation/combat/weapons/gunPose.ts';
import { decorateGun } from '../attachments/decorateGun.ts';
import { recordSockets } from '../attachments/mounts.ts';
import { isRocketIn } from '../items/guns/rpg.ts';
import { buildItemModel, ITEM_MODELS } from '../items/itemModels.ts';
import { moveWithModel, PALM } from './animation/gunHands.ts';

/** Held items are slightly enlarged to stay visible. */
const HELD_ITEM_SCALE = 1.05;

interface Grip {
  /** Centre of the grip, in metres in the item's local space. */
  readonly at: Vector3Tuple;
  readonly rotation: Quaternion;
}

const fromAxes = (x: Vector3Tuple, y: Vector3Tuple, z: Vector3Tuple): Quaternion =>
  new Quaternion().setFromRotationMatrix(new Matrix4().makeBasis(new V(...x), new V(...y), new V(...z)));
/** The blade exits the fist on the thumb side, its edge towards the fingers. */
const BLADE = fromAxes([-1, 0, 0], [0, 1, 0], [0, 0, -1]);
/** The item's front faces out over the fingers. */
const UPRIGHT = fromAxes([-1, 0, 0], [0, 0, 1], [0, 1, 0]);
/** A case hangs along the leg. */
const HANGING = fromAxes([0, 0, 1], [0, 1, 0], [-1, 0, 0]);

const GRIPS: ReadonlyMap<string, Grip> = new Map<string, Grip>([
  ['knife', { at: [0, 0, 0.03], rotation: BLADE }],
  ['katana', { at: [0, 0, 0.03], rotation: BLADE }],
  ['bat', { at: [0, 0, 0.08], rotation: BLADE }],
  ['healTool', { at: [0, 0.115, 0], rotation: HANGING }],
  ...['creatorTool', ...Object.values(TOOL_MODELS)].map((id): [string, Grip] => [
    id,
    { at: [0, -0.12, 0.02], rotation: UPRIGHT },
  ]),
]);
const DEFAULT_GRIP: Grip = { at: [0, 0, 0], rotation: UPRIGHT };

const gunInFigure = new Matrix4();

export class HeldItem {
  readonly #gun = new Group();
  /** The gun's model, which follows the hand while that is still on its way to the gun's pose. */
  readonly #gunModel = new Group();
  readonly #hand = new Group();
  readonly #toHand = new V();
  readonly #isGripped: boolean;
  /** A launcher's rocket. */
  #warhead: Object3D | undefined;

  /**
   * @param body parent of the gun
   * @param palm parent of all other items
   * @param hold `gripped` fits items into the stock rig's hand; `forward` puts them at the palm's origin, facing its +Z
   */
  constructor(body: Object3D, palm: Object3D, hold: 'gripped' | 'forward') {
    this.#isGripped = hold === 'gripped';
    this.#gunModel.matrixAutoUpdate = false;
    body.add(this.#gun.add(this.#gunModel));
    palm.add(this.#hand);
  }

  /** Replaces the held item; an undefined model empties the hand. */
  setItem(model: string | undefined, attachmentIds: readonly string[] = [], item?: object): void {
    const definition = item as ItemDefinition | undefined;
    this.clear();
    if (model === undefined || !ITEM_MODELS.get(model)) return;
    const mesh = buildItemModel(model, definition);
    if (definition?.kind === 'gun') {
      recordSockets(mesh, definition.weapon);
      this.#gunModel.add(decorateGun(mesh, attachmentIds));
      this.#warhead = mesh.getObjectByName('warhead');
      return;
    }
    this.#hand.add(mesh).scale.setScalar(HELD_ITEM_SCALE);
    const grip = GRIPS.get(model) ?? (definition?.kind === 'melee' ? DEFAULT_MELEE_GRIP : DEFAULT_GRIP);
    // Item models point down −Z, as blades do.
    const rotation = this.#isGripped ? grip.rotation : BLADE;
    this.#hand.quaternion.copy(rotation);
    this.#toHand
      .set(...grip.at)
      .multiplyScalar(HELD_ITEM_SCALE)
      .applyQuaternion(rotation);
    this.#hand.position.copy(this.#toHand).negate();
    if (this.#isGripped) this.#hand.position.add(PALM.R);
  }

  updateGunPose(character: CharacterState): void {
    if (this.#gunModel.children.length === 0 || character.item.def.kind !== 'gun') return;
    if (this.#warhead) this.#warhead.visible = isRocketIn(character);
    placeHeldGun(this.#gun, character);
    this.#gun.applyMatrix4(moveWithModel(character));
    this.#gun.updateWorldMatrix(false, true);
  }

  /** Moves the gun's model out of its pose by `offset`, a transform in the space of `figure`. */
  offsetGun(figure: Object3D, offset: Matrix4): void {
    gunInFigure.copy(figure.matrixWorld).invert().multiply(this.#gun.matrixWorld);
    this.#gunModel.matrix.copy(gunInFigure).invert().multiply(offset).multiply(gunInFigure);
  }

  setVisible(gun: boolean, others: boolean): void {
    this.#gun.visible = gun;
    this.#hand.visible = others;
  }

  /** Disposes the geometry; materials are shared between models. */
  clear(): void {
    this.#warhead = undefined;
    for (const holder of [this.#gunModel, this.#hand]) {
      holder.traverse((node) => {
        if (node instanceof Mesh) node.geometry.dispose();
      });
      holder.clear();
    }
  }
}

const DEFAULT_MELEE_GRIP: Grip = { at: [0, 0, 0], rotation: BLADE };
