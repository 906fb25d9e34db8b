// Visuals of items on the ground.
import { itemMesh, type ShownItem } from '#client/models/items/itemMesh.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { releaseGeometries } from '#scene/releaseVisual.ts';
import {
  Box3,
  DoubleSide,
  Group,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  RingGeometry,
  Vector3,
} from '#scene/three.ts';
import type { Pile } from '#simulation/inventory/pickups/pile.ts';
import { PILE_GROUND_DEPTH } from '#simulation/physics/droppedBodies.ts';

/** Small items are scaled up so that players can find them. */
const PICKUP_SCALE = 1.6;
const GUN_PICKUP_SCALE = 2.2;
/** Height of a hovering item, in metres. */
const HOVER_HEIGHT = 0.55;

export interface PickupVisual extends Group {
  readonly model: Object3D;
}

/** An item on the ground: hovering over a ring in the given material, or lying where it fell. */
export function pickupVisual(item: ShownItem, ring: boolean, ringMaterial: MeshBasicMaterial): PickupVisual {
  const { kind, pickupScale = kind === 'gun' ? GUN_PICKUP_SCALE : PICKUP_SCALE } = item.def;
  const model = shownItem(item, pickupScale, !ring);
  model.position.y = HOVER_HEIGHT;
  const visual = Object.assign(new Group().add(model), { model });
  if (ring) visual.add(groundRing(ringMaterial));
  return visual;
}

/** Replaces the pile's model with that of its current top item. */
export function refreshPickup(pile: Pile): void {
  const [top] = pile.items;
  if (!top) return;
  releaseGeometries(pile.model.removeFromParent());
  const { pickupScale = PICKUP_SCALE } = top.def as ItemDefinition;
  pile.model = shownItem(top, pickupScale, pile.body !== undefined);
  pile.model.position.y = pile.body ? 0 : HOVER_HEIGHT;
  pile.group.add(pile.model);
}

function shownItem(item: ShownItem, scale: number, hasFallen: boolean): Object3D {
  const mesh = itemMesh(item);
  const model = new Group().add(hasFallen ? layOnItsSide(mesh, scale) : mesh);
  model.scale.setScalar(scale);
  return model;
}

const rows = new Matrix4();

/** Raised straight up, whichever way its parent has come to lie. */
class Raised extends Group {
  readonly #height: number;

  constructor(height: number) {
    super();
    this.#height = height;
  }

  override updateMatrix(): void {
    if (this.parent) {
      rows.copy(this.parent.matrixWorld).transpose();
      this.position.setFromMatrixColumn(rows, 1).setLength(this.#height);
    }
    super.updateMatrix();
  }
}

/** Rotates an item to rest on its broadest side, on the ground below its body. */
function layOnItsSide(mesh: Object3D, scale: number): Object3D {
  const box = new Box3().setFromObject(mesh);
  const { x, y, z } = box.getSize(new Vector3());
  const lying = new Raised(Math.min(x, y, z) / 2 - PILE_GROUND_DEPTH / scale).add(mesh);
  mesh.position.sub(box.getCenter(new Vector3()));
  if (x < y && x <= z) lying.rotation.z = Math.PI / 2;
  else if (z < y) lying.rotation.x = -Math.PI / 2;
  return lying;
}

export const makeRingMaterial = (): MeshBasicMaterial =>
  new MeshBasicMaterial({
    color: 0xf2c14e,
    transparent: true,
    opacity: 0.7,
    side: DoubleSide,
    forceSinglePass: true,
  });

function groundRing(material: MeshBasicMaterial): Mesh {
  const ring = new Mesh(new RingGeometry(0.45, 0.6, 20), material);
  ring.rotation.x = -Math.PI / 2;
  ring.position.y = 0.05;
  return ring;
}
