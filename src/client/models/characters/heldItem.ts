// What a person holds: guns are where the simulation has them, everything else is in the right palm.
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { V } from '#core/vector.ts';
import { Group, Matrix4, Mesh, type Object3D, Quaternion } from '#scene/three.ts';
import type { Person } from '#simulation/characters/person.ts';
import { placeHeldGun } from '#simulation/combat/gunPose.ts';
import { decorateGun } from '../attachments/decorateGun.ts';
import { recordSockets } from '../attachments/mounts.ts';
import { buildItemModel, ITEM_MODELS } from '../items/itemModels.ts';
import { PALM } from './motion/gunHands.ts';

/** Small things are drawn a little larger, or nobody would see them. */
const SCALE = 1.05;

type Point = readonly [x: number, y: number, z: number];
interface Grip {
  /** Metres in the item's own space: the middle of where it is held. */
  readonly at: Point;
  readonly turn: Quaternion;
}

const turned = (x: Point, y: Point, z: Point): Quaternion =>
  new Quaternion().setFromRotationMatrix(new Matrix4().makeBasis(new V(...x), new V(...y), new V(...z)));
/** Blades leave the fist by the thumb, their edge to the fingers. */
const BLADE = turned([-1, 0, 0], [0, 1, 0], [0, 0, -1]);
/** What has a front shows it over the fingers. */
const UPRIGHT = turned([-1, 0, 0], [0, 0, 1], [0, 1, 0]);
/** A case hangs along the leg. */
const HANGING = turned([0, 0, 1], [0, 1, 0], [-1, 0, 0]);

const GRIPS: ReadonlyMap<string, Grip> = new Map<string, Grip>([
  ['knife', { at: [0, 0, 0.03], turn: BLADE }],
  ['katana', { at: [0, 0, 0.03], turn: BLADE }],
  ['bat', { at: [0, 0, 0.08], turn: BLADE }],
  ['healTool', { at: [0, 0.115, 0], turn: HANGING }],
  ...['creatorTool', 'spawnTool', 'gravityTool', 'configureTool', 'terrainTool'].map((id): [string, Grip] => [
    id,
    { at: [0, -0.12, 0.02], turn: UPRIGHT },
  ]),
]);
const PLAIN: Grip = { at: [0, 0, 0], turn: UPRIGHT };

export class HeldItem {
  readonly #gun = new Group();
  readonly #hand = new Group();
  readonly #toHand = new V();

  /** @param body holds the gun @param palm holds everything else */
  constructor(body: Object3D, palm: Object3D) {
    body.add(this.#gun);
    palm.add(this.#hand);
  }

  /** Takes another item, or none, in place of the last one. */
  take(model: string | undefined, attachmentIds: readonly string[], definition?: ItemDefinition): void {
    this.release();
    if (model === undefined || !ITEM_MODELS.get(model)) return;
    const item = buildItemModel(model, definition);
    if (definition?.kind === 'gun') {
      recordSockets(item, definition.weapon);
      this.#gun.add(decorateGun(item, attachmentIds));
      return;
    }
    const { at, turn } = GRIPS.get(model) ?? (definition?.kind === 'melee' ? BLADED : PLAIN);
    this.#hand.quaternion.copy(turn);
    this.#hand.scale.setScalar(SCALE);
    this.#toHand
      .set(...at)
      .multiplyScalar(SCALE)
      .applyQuaternion(turn);
    this.#hand.position.copy(PALM.R).sub(this.#toHand);
    this.#hand.add(item);
  }

  placeGun(person: Person): void {
    if (this.#gun.children.length > 0 && person.item.def.kind === 'gun') placeHeldGun(this.#gun, person);
  }

  show(gun: boolean, others: boolean): void {
    this.#gun.visible = gun;
    this.#hand.visible = others;
  }

  /** Frees the geometry; models share their materials. */
  release(): void {
    for (const holder of [this.#gun, this.#hand]) {
      holder.traverse((node) => {
        if (node instanceof Mesh) node.geometry.dispose();
      });
      holder.clear();
    }
  }
}

const BLADED: Grip = { at: [0, 0, 0], turn: BLADE };
