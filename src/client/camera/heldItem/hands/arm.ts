import { V } from '#core/vector.ts';
import { mat, shade } from '#scene/materials.ts';
import { Group, type Material, Matrix4, Mesh, type Object3D } from '#scene/three.ts';
import { closedHand, forearm, type Hold, SKIN } from './hand.ts';

type Point = Hold['at'];

/** Elbow positions in camera space, in metres; off screen. */
const ELBOWS = { right: [0.33, -0.46, 0.06], left: [-0.16, -0.46, 0] } as const satisfies Record<
  string,
  Point
>;

const BARE = 'skin';

/** Sets the skin material of all arms under an object. */
export function setSkin(hands: Object3D, material: Material = mat(SKIN)): void {
  hands.traverse((node) => {
    if (node.name === BARE) (node as Mesh).material = material;
  });
}

const wrist = new V();
const across = new V();
const back = new V();
const through = new V();
const transform = new Matrix4();

/** An arm stretched between the held item and a fixed elbow. */
export class Arm {
  /** Attach to the held item. */
  readonly hand: Mesh;
  /** Attach to the node in whose space the elbow is given. */
  readonly forearm: Mesh;
  readonly #wrist: V;
  readonly #across: V;
  readonly #elbow: V;

  constructor(hold: Hold, elbow: Point = ELBOWS[hold.side], material: Material = mat(SKIN)) {
    const { geometry, wrist: end, across: side } = closedHand(hold);
    this.hand = shade(new Mesh(geometry, material));
    this.forearm = shade(new Mesh(forearm(hold.scale), material));
    this.forearm.matrixAutoUpdate = false;
    this.hand.name = BARE;
    this.forearm.name = BARE;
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
    back.copy(this.#elbow).sub(wrist);
    const length = back.length();
    back.divideScalar(length);
    across.addScaledVector(back, -across.dot(back)).normalize();
    through.crossVectors(back, across);
    arm.matrix.makeBasis(across, through, back.multiplyScalar(length)).setPosition(wrist);
    arm.matrixWorldNeedsUpdate = true;
  }
}

/** An arm posed once, for an item that doesn't animate. */
export function staticArm(hold: Hold, material: Material): Group {
  const arm = new Arm(hold, hold.elbow, material);
  const group = new Group().add(arm.hand, arm.forearm);
  arm.reach();
  return group;
}
