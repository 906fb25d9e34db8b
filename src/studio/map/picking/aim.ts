// What the user aims at: through the screen's centre while looking, else through the mouse position.
import { input } from '#client/input/deviceInput.ts';
import type { Shared } from '#content/documents/mapDocument.ts';
import type { TerrainGrid } from '#content/documents/terrainGrid.ts';
import type { Box } from '#game/sandbox/workflow/transformPreview.ts';
import { Group, type Mesh, type Ray, Raycaster, Vector2, Vector3 } from '#scene/three.ts';
import { terrainHeight } from '#simulation/map/document/documentTerrain.ts';
import type { MapWorkshop, PlacedObject } from '../mapWorkshop.ts';
import { type RayHit, rayBox, rayLevel, rayTerrain, rayWater } from './rayShapes.ts';
import { rayMesh, rayModel } from './rayVisuals.ts';

export interface SurfaceHit extends RayHit {
  readonly point: Vector3;
  /** The map object that the surface belongs to. */
  readonly id?: string;
}

const RANGE_METRES = 300;
export const NO_SURFACE = `Aim at a map surface within ${RANGE_METRES} meters.`;
/** A box this far behind the surface is still picked, so that a flat marker on the ground can be clicked. */
const PICK_TOLERANCE_METRES = 0.15;
const CENTRE = new Vector2();

const raycaster = new Raycaster();

/** The next call reuses the ray. */
function aimRay({ stage: { camera }, pointer }: MapWorkshop): Ray {
  camera.updateWorldMatrix(true, false);
  raycaster.setFromCamera(input.locked || input.lockless ? CENTRE : pointer, camera);
  return raycaster.ray;
}

/** An object's box; a door's is where its leaf is now. */
function liveBox({ world }: MapWorkshop, object: PlacedObject): Box {
  const door = object.type === 'door' ? world?.doors.byId.get(object.id) : undefined;
  return door ? { position: door.pos.toArray(), size: object.size, yaw: door.yaw } : object;
}

const withPoint = (ray: Ray, hit: RayHit, id?: string): SurfaceHit => ({
  ...hit,
  point: ray.direction.clone().multiplyScalar(hit.distance).add(ray.origin),
  id,
});

/** The nearest of everything that is drawn: ground, water, blocks, doors, props and meshes. */
export function surfaceHit(workshop: MapWorkshop): SurfaceHit | undefined {
  const { objects, water = [] } = workshop.document.data;
  let nearest = terrainHit(workshop);
  const ray = aimRay(workshop);
  const range = (): number => nearest?.distance ?? RANGE_METRES;
  const offer = (hit: RayHit | undefined, id?: string): void => {
    if (hit && hit.distance < range()) nearest = withPoint(ray, hit, id);
  };
  for (const region of water) offer(rayWater(ray, region));
  for (const object of objects) {
    if (object.type === 'block' || object.type === 'door')
      offer(rayBox(ray, liveBox(workshop, object)), object.id);
  }
  for (const chunk of workshop.world?.map.chunks ?? []) {
    if (chunk.name === 'authoring-mesh') offer(rayMesh(ray, chunk as Mesh, range()), chunk.userData.id);
    else if (chunk instanceof Group) offer(rayModel(ray, chunk, range()), chunk.userData.id);
  }
  return nearest;
}

/** The id of the object under the aim. All but meshes are picked by their boxes. */
export function picked(workshop: MapWorkshop, surface = surfaceHit(workshop)): string | undefined {
  const ray = aimRay(workshop);
  let id = surface?.id;
  let range = surface ? surface.distance + PICK_TOLERANCE_METRES : RANGE_METRES;
  for (const object of workshop.document.data.objects) {
    const hit = object.type === 'mesh' ? undefined : rayBox(ray, liveBox(workshop, object));
    if (!hit || hit.distance > range) continue;
    range = hit.distance;
    id = object.id;
  }
  return id;
}

/** The hit on the document's ground, or on the ground as a stroke under way shows it. */
export function terrainHit(
  workshop: MapWorkshop,
  shown: Shared<TerrainGrid> = workshop.document.data.terrain,
): SurfaceHit | undefined {
  const ray = aimRay(workshop);
  const hit = rayTerrain(ray, shown, RANGE_METRES);
  return hit && withPoint(ray, hit);
}

/** Whether the user sees the ground halfway between two points. */
export function isMiddleInSight(
  workshop: MapWorkshop,
  from: { readonly x: number; readonly z: number },
  to: { readonly x: number; readonly z: number },
): boolean {
  const { terrain } = workshop.document.data;
  const ray = aimRay(workshop);
  const [x, z] = [(from.x + to.x) / 2, (from.z + to.z) / 2];
  const middle = new Vector3(x, terrainHeight(terrain as TerrainGrid, x, z), z);
  const distance = middle.distanceTo(ray.origin);
  ray.lookAt(middle);
  return !rayTerrain(ray, terrain, distance - terrain.cell);
}

/** Where the aim meets a level, in metres of world height. */
export function expansionPoint(workshop: MapWorkshop, level: number): Vector3 | undefined {
  const ray = aimRay(workshop);
  const distance = rayLevel(ray, level);
  return distance === undefined || distance > RANGE_METRES ? undefined : ray.at(distance, ray.origin.clone());
}
