// Shows on a gun what is fitted to it.
import type { AttachmentDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { Box3, Group, Matrix4, Mesh, type Object3D, type Vector3 } from '#scene/three.ts';
import { type Mount, mountOf } from './mounts.ts';
import { SHAPES } from './shapes.ts';

const PREFIX = 'attachment:';
/** Of an attachment without one. */
const PLAIN = 0x2a2d30;
/** What a gun comes with, and what gives way to something else in the same place. */
const STANDARD = new Set(['optic']);

/** Shows these items on the gun instead of those that it showed before. Answers the gun. */
export function decorateGun<Gun extends Object3D>(gun: Gun, attachmentIds: readonly string[] = []): Gun {
  for (const old of gun.children.filter(({ name }) => name.startsWith(PREFIX))) release(old);
  const taken = new Set<string>();
  const parts: Group[] = [];
  let bounds: Box3 | undefined;
  for (const id of attachmentIds) {
    const slot = slotOf(id);
    const part = slot && partOf(id);
    if (!part) continue;
    let mount = mountOf(gun, slot);
    if (!mount) {
      bounds ??= boundsOf(gun);
      if (bounds.isEmpty()) continue;
      mount = { position: ANCHORS[slot](bounds) };
    }
    taken.add(slot);
    parts.push(mounted(part, mount));
  }
  // Not before the last has found its place: the gun must not seem to grow meanwhile.
  for (const part of parts) gun.add(part);
  for (const node of gun.children) {
    if (STANDARD.has(node.name)) node.visible = !taken.has(node.name);
  }
  return gun;
}

type Slot = keyof typeof ANCHORS;

/** Where each slot is on a gun that doesn't say it: its barrel points to −z, its top to +y. */
const ANCHORS = {
  optic: ({ min, max }: Box3) => at(min, max, 0.5, 1, 0.425),
  muzzle: ({ min, max }: Box3) => at(min, max, 0.5, 0.675, 0),
  underbarrel: ({ min, max }: Box3) => at(min, max, 0.5, 0.45, 0.225),
  magazine: ({ min, max }: Box3) => at(min, max, 0.5, 0.3, 0.45),
};

/** A point within the bounds, by the share of the way through them. */
const at = (min: Vector3, max: Vector3, x: number, y: number, z: number): [number, number, number] => [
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

/** What an attachment looks like; nothing for what has no such look. */
function partOf(id: string): Group | undefined {
  const { look, fitsMount } = attachmentOf(id);
  const [mount] = Object.values(fitsMount ?? {}).flat();
  const mesh = SHAPES.get(look?.shape ?? '')?.(look?.color ?? PLAIN, mount).build();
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

function release(part: Object3D): void {
  part.removeFromParent();
  part.traverse((node) => {
    if (node instanceof Mesh) node.geometry.dispose();
  });
}

const toGun = new Matrix4();
const toPart = new Matrix4();
const box = new Box3();

/** In the gun's own space, as the gun may be anywhere in a scene. What is hidden counts. */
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

/** An attachment by itself, around its middle. Empty for what can't be shown. */
export function decorateAlone(id: string): Group {
  const alone = new Group();
  const part = partOf(id);
  if (part) alone.add(part);
  return alone;
}
