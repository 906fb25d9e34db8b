// Adds attachment models to a gun model.
import type { AttachmentDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import type { MutableVector3Tuple } from '#core/vector.ts';
import { Box3, Group, Matrix4, Mesh, type Object3D, type Vector3 } from '#scene/three.ts';
import { hasMounts, type Mount, modelIn, mountOf } from './mounts.ts';
import { SHAPES } from './shapes.ts';

const PREFIX = 'attachment:';
const DEFAULT_COLOR = 0x2a2d30;
/** Names of built-in parts that are hidden when an attachment takes their slot. */
const REPLACEABLE_PARTS = new Set(['optic']);

/** Replaces the gun's attachment models with those of these items. Returns the gun. */
export function decorateGun<Gun extends Object3D>(gun: Gun, attachmentIds: readonly string[] = []): Gun {
  const model = modelIn(gun);
  for (const { children } of new Set([gun, model])) {
    for (const old of children.filter(({ name }) => name.startsWith(PREFIX))) disposePart(old);
  }
  const taken = new Set<string>();
  const parts: [holder: Object3D, part: Group][] = [];
  let bounds: Box3 | undefined;
  for (const id of attachmentIds) {
    const slot = slotOf(id);
    const part = slot && partOf(id);
    if (!part) continue;
    const holder = mountOf(gun, slot) || !mountOf(model, slot) ? gun : model;
    let mount = mountOf(holder, slot);
    if (!mount) {
      // It would hang beside a revolver.
      if (slot === 'magazine' && hasMounts(gun)) continue;
      bounds ??= boundsOf(gun);
      if (bounds.isEmpty()) continue;
      mount = { position: ANCHORS[slot](bounds) };
    }
    taken.add(slot);
    parts.push([holder, mounted(part, mount)]);
  }
  // Added only after all are positioned, so that they don't enlarge the gun's bounds.
  for (const [holder, part] of parts) holder.add(part);
  for (const node of model.children) {
    if (REPLACEABLE_PARTS.has(node.name)) node.visible = !taken.has(node.name);
  }
  return gun;
}

type Slot = keyof typeof ANCHORS;

/** Fallback slot positions for a gun without mounts, from its bounds: barrel to −z, top to +y. */
const ANCHORS = {
  optic: ({ min, max }: Box3) => pointInBox(min, max, 0.5, 1, 0.425),
  muzzle: ({ min, max }: Box3) => pointInBox(min, max, 0.5, 0.675, 0),
  underbarrel: ({ min, max }: Box3) => pointInBox(min, max, 0.5, 0.45, 0.225),
  magazine: ({ min, max }: Box3) => pointInBox(min, max, 0.5, 0.3, 0.45),
};

/** A point within the bounds, given as a fraction along each axis. */
const pointInBox = (min: Vector3, max: Vector3, x: number, y: number, z: number): MutableVector3Tuple => [
  min.x + (max.x - min.x) * x,
  min.y + (max.y - min.y) * y,
  min.z + (max.z - min.z) * z,
];

const isSlot = (slot: string): slot is Slot => Object.hasOwn(ANCHORS, slot);

const attachmentOf = (id: string): Partial<AttachmentDefinition> =>
  (ITEMS[id] ?? {}) as Partial<AttachmentDefinition>;

const slotOf = (id: string): Slot | undefined => {
  const { fits = '' } = attachmentOf(id);
  return isSlot(fits) ? fits : undefined;
};

/** The attachment's model, or undefined if its look names no known shape. */
function partOf(id: string): Group | undefined {
  const { look, fitsMount } = attachmentOf(id);
  const [mount] = Object.values(fitsMount ?? {}).flat();
  const mesh = SHAPES.get(look?.shape ?? '')?.(look?.color ?? DEFAULT_COLOR, mount).build();
  if (!mesh) return undefined;
  mesh.receiveShadow = false;
  const part = new Group().add(mesh);
  part.name = PREFIX + id;
  return part;
}

function mounted(part: Group, { position, rotation = [0, 0, 0] }: Mount): Group {
  part.position.set(...position);
  part.rotation.set(...rotation);
  return part;
}

function disposePart(part: Object3D): void {
  part.removeFromParent();
  part.traverse((node) => {
    if (node instanceof Mesh) node.geometry.dispose();
  });
}

const toGun = new Matrix4();
const toPart = new Matrix4();
const box = new Box3();

/** Bounding box in the gun's local space, including hidden meshes. */
function boundsOf(gun: Object3D): Box3 {
  gun.updateWorldMatrix(true, true);
  toGun.copy(gun.matrixWorld).invert();
  const bounds = new Box3();
  gun.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    const { geometry } = node;
    if (!geometry.boundingBox) geometry.computeBoundingBox();
    if (geometry.boundingBox) {
      bounds.union(
        box.copy(geometry.boundingBox).applyMatrix4(toPart.multiplyMatrices(toGun, node.matrixWorld)),
      );
    }
  });
  return bounds;
}

/** An attachment's model without a gun, around the origin. Empty if it has no model. */
export function decorateAlone(id: string): Group {
  const alone = new Group();
  const part = partOf(id);
  if (part) alone.add(part);
  return alone;
}
