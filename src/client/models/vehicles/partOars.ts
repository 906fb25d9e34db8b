import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Matrix4, Mesh, Object3D } from '#scene/three.ts';
import { OAR_PARTS, OAR_SWING } from '#simulation/vehicles/boat/boatMotion.ts';
import { partName } from '#simulation/vehicles/registry/createVehicleRig.ts';

/** Metres from a handle's end to the hand. */
const GRIP = 0.08;
/** How far from the middle of the boat, in metres, a handle can end within the reach of a rower. */
const MAX_DISTANCE = 0.6;
const UP = new V(0, 1, 0);

/** The oars of a boat model that has them as moving parts, which the simulation swings. */
export function partOars(boat: Object3D) {
  const oars = OAR_PARTS.flatMap((id) => boat.getObjectByName(partName(id)) ?? []);
  const left = oars.find(({ position }) => position.x > 0);
  const right = oars.find(({ position }) => position.x < 0);
  const handles = { left: left && addHandle(left), right: right && addHandle(right) };
  if (!left || !handles.left || !handles.right) return undefined;
  return {
    handles: { left: handles.left, right: handles.right },
    get reach() {
      return clamp(left.rotation.y / OAR_SWING, -1, 1);
    },
    update() {},
  };
}

/** Adds a node where an oar can be held; none if that is out of reach. */
function addHandle(oar: Object3D): Object3D | undefined {
  const side = Math.sign(oar.position.x);
  const corners = cornersOf(oar);
  const inner = corners.reduce((least, { x }) => Math.min(least, side * x), Infinity);
  if (!(side * oar.position.x + inner < MAX_DISTANCE)) return undefined;
  const end = middleOf(corners.filter(({ x }) => side * x < inner + GRIP));
  const outward = middleOf(corners).sub(end).normalize();
  const handle = new Object3D();
  handle.position.copy(end).addScaledVector(outward, GRIP);
  const up = UP.clone().addScaledVector(outward, -outward.y).normalize();
  handle.quaternion.setFromRotationMatrix(
    new Matrix4().makeBasis(up, new V().crossVectors(outward, up), outward),
  );
  oar.add(handle);
  return handle;
}

const middleOf = (points: readonly V[]): V =>
  points.reduce((sum, point) => sum.add(point), new V()).divideScalar(points.length);

/** The vertices of a part's meshes, in the part's space. */
function cornersOf(part: Object3D): V[] {
  part.updateWorldMatrix(true, true);
  const toPart = part.matrixWorld.clone().invert();
  const corners: V[] = [];
  part.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    const { position } = node.geometry.attributes;
    const transform = toPart.clone().multiply(node.matrixWorld);
    for (let n = 0; n < (position?.count ?? 0); n++)
      corners.push(new V().fromBufferAttribute(position, n).applyMatrix4(transform));
  });
  return corners;
}
