import { V } from '#core/vector.ts';
import { shade, vertexColorMat } from '#scene/materials.ts';
import { Group, type Material, Matrix4, Mesh, type Object3D } from '#scene/three.ts';
import { FOREARM_NODE, HAND_NODE, sleeveNode } from './armClothes.ts';
import { forearm, forearmToElbow, sleeve } from './forearm.ts';
import { closedHand, HAND_SCALE, type Hold } from './hand.ts';

type Point = Hold['at'];

/** Elbow positions in camera space, in metres; off screen. */
const ELBOWS = { right: [0.33, -0.46, 0.06], left: [-0.22, -0.46, -0.12] } as const satisfies Record<
  string,
  Point
>;

const wrist = new V();
const across = new V();
const back = new V();
const through = new V();
const transform = new Matrix4();

/** An arm from the held item towards a fixed elbow, white and without sleeves until `ArmClothes` dresses it. */
export class Arm {
  /** Attach to the held item. */
  readonly hand: Mesh;
  /** Attach to the node in whose space the elbow is given. */
  readonly forearm: Mesh;
  readonly #wrist: V;
  readonly #across: V;
  readonly #elbow: V;

  constructor(hold: Hold, elbow: Point = ELBOWS[hold.side]) {
    const { geometry, wrist: end, across: side } = closedHand(hold);
    const { scale = HAND_SCALE } = hold;
    this.hand = shade(new Mesh(geometry, vertexColorMat));
    this.hand.name = HAND_NODE;
    this.forearm = shade(new Mesh(forearm(scale), vertexColorMat));
    this.forearm.name = FOREARM_NODE;
    this.forearm.matrixAutoUpdate = false;
    for (const length of ['long', 'short'] as const) {
      const mesh = shade(new Mesh(sleeve(length, scale), vertexColorMat));
      this.forearm.add(Object.assign(mesh, { name: sleeveNode(length), visible: false }));
    }
    this.#wrist = end;
    this.#across = side;
    this.#elbow = new V(...elbow);
  }

  /** Aligns the forearm with the hand. Call after the hand has moved. */
  reach(): void {
    const { hand, forearm: arm } = this;
    transform.identity();
    for (let node: Object3D | null = hand; node && node !== arm.parent; node = node.parent) {
      node.updateMatrix();
      transform.premultiply(node.matrix);
    }
    wrist.copy(this.#wrist).applyMatrix4(transform);
    across.copy(this.#across).transformDirection(transform);
    back.copy(this.#elbow).sub(wrist).normalize();
    across.addScaledVector(back, -across.dot(back)).normalize();
    through.crossVectors(back, across);
    arm.matrix.makeBasis(across, through, back).setPosition(wrist);
    arm.matrixWorldNeedsUpdate = true;
  }
}

/** A bare arm up to the elbow, posed once, for an item that doesn't animate. */
export function staticArm(hold: Hold, material: Material): Group {
  const arm = new Arm(hold, hold.elbow);
  arm.forearm.clear();
  arm.forearm.geometry = forearmToElbow(hold.scale ?? HAND_SCALE);
  arm.hand.material = arm.forearm.material = material;
  const group = new Group().add(arm.hand, arm.forearm);
  arm.reach();
  return group;
}
