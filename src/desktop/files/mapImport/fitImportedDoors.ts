// Tests each imported door's swing against the static meshes, with the same tolerances as a door in the game.
import { doorPanelPose } from '#content/definitions/objects/doorGeometry.ts';
import { doorProperties } from '#content/definitions/objects/doors.ts';
import type { MapDocument, MapObject } from '#content/documents/mapDocument.ts';
import type { DoorFit } from '#content/source/maps/importReport.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import { hitsMesh } from '#simulation/doors/doorObstruction.ts';
import { StaticMeshIndex } from '#simulation/map/staticMesh/staticMeshIndex.ts';

const MIN_STEPS = 8;
/** Maximum travel of the leaf's free edge between two tested poses. */
const MAX_STEP_METRES = 0.06;
const MAX_HINGE_DEPTH_METRES = 1;
const BLOCKED = 'Neither 90-degree static sweep is clear; adjust panel size/position/hinge/angle in Studio.';

/** Fixes a door that can open only one way to that way, and marks one that can't open. Changes the doors in place. */
export function fitImportedDoors({ data: { objects } }: MapDocument): DoorFit {
  const fit: DoorFit = { oneWay: 0, needsFit: [] };
  const doors = objects.filter(({ type }) => type === 'door');
  const meshes = new StaticMeshIndex();
  for (const object of objects) {
    if (object.type === 'mesh' && doors.some((door) => isWithinReach(object, door))) meshes.add(object);
  }
  for (const door of doors) {
    const [openAngle, other] = [Math.PI / 2, -Math.PI / 2].filter((angle) => isClear(meshes, door, angle));
    if (openAngle === undefined) {
      door.properties = { ...door.properties, needsFit: true };
      fit.needsFit.push({ id: door.id, label: door.label ?? door.id, reason: BLOCKED });
    } else if (other === undefined) {
      door.properties = { ...door.properties, swing: 'fixed', openAngle };
      fit.oneWay++;
    }
  }
  return fit;
}

/** A conservative test with bounding circles, which spares indexing most of a large map. */
function isWithinReach(mesh: MapObject, door: MapObject): boolean {
  const radius = ({ size }: MapObject): number => Math.hypot(size[0], size[2]) / 2;
  const distance = Math.hypot(mesh.position[0] - door.position[0], mesh.position[2] - door.position[2]);
  return distance <= radius(mesh) + 3 * radius(door) + 2 * MAX_HINGE_DEPTH_METRES;
}

function isClear(meshes: StaticMeshIndex, door: MapObject, angle: number): boolean {
  const properties = doorProperties(door.properties);
  const [width, height, thickness] = door.size;
  const leaf = { properties, minY: door.position[1] - height / 2, maxY: door.position[1] + height / 2 };
  const steps = Math.max(MIN_STEPS, Math.ceil((Math.abs(angle) * width) / MAX_STEP_METRES));
  for (let step = 0; step <= steps; step++) {
    const { x, z, yaw } = doorPanelPose(door, properties, step / steps, angle);
    if (hitsMesh(meshes, leaf, OrientedRect.ofBox(x, z, width, thickness, yaw))) return false;
  }
  return true;
}
