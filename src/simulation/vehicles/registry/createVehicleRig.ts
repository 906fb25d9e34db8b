import { sceneObjects } from '#content/definitions/vehicles/modelObjects.ts';
import type { DefinitionExtras } from '#content/definitions/vehicles/vehicleSchema.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { Group, type Object3D, type Quaternion, type Vector3 } from '#scene/three.ts';

/** A moving part's frame. Rotating it rotates the part's model objects about its pivot. */
interface PartFrame extends Object3D {
  userData: {
    readonly axis: Vector3Tuple;
    /** The local transform as built. */
    readonly restPosition: Vector3;
    readonly restQuaternion: Quaternion;
  };
}

export interface VehicleRig {
  readonly group: Object3D;
  readonly parts: Readonly<Record<string, PartFrame>>;
  readonly anchors: Readonly<Record<string, Object3D>>;
}

/** The name of a part's frame. */
export const partName = (id: string): string => `vehicle-part:${id}`;

/** Builds a definition's part frames and anchors, over a checked model if one is given. It becomes part of the rig. */
export function createVehicleRig(
  definition: Pick<DefinitionExtras, 'rig' | 'model'>,
  source?: Object3D,
): VehicleRig {
  const { rig, model } = definition;
  const group = new Group();
  const objects = new Map(source && sceneObjects(source).map(({ name, node }) => [name, node]));
  if (source) {
    if (model) {
      source.scale.setScalar(model.scale);
      source.rotation.set(...model.rotation, 'XYZ');
      source.position.set(...model.offset);
    }
    group.add(source);
  }

  // Ids come from packages, so "toString" must not be found where it wasn't defined.
  const parts: Record<string, PartFrame> = Object.create(null);
  const frameOf = (id: string): Object3D => {
    const part = rig.parts[id];
    if (!part) return group;
    if (parts[id]) return parts[id];
    const frame = new Group();
    frame.name = partName(id);
    frame.position.set(...part.pivot);
    group.add(frame);
    frameOf(part.parent).attach(frame);
    for (const name of source ? part.nodes : []) {
      const object = objects.get(name);
      if (!object) throw new Error(`Missing moving model part: ${name}`);
      frame.attach(object);
    }
    const userData = {
      axis: [...part.axis] as Vector3Tuple,
      restPosition: frame.position.clone(),
      restQuaternion: frame.quaternion.clone(),
    };
    parts[id] = Object.assign(frame, { userData });
    return frame;
  };
  for (const id of Object.keys(rig.parts)) frameOf(id);

  const anchors: Record<string, Object3D> = Object.create(null);
  for (const [id, { part, position }] of Object.entries(rig.anchors)) {
    const anchor = new Group();
    anchor.name = id;
    anchor.position.set(...position);
    frameOf(part).add(anchor);
    anchors[id] = anchor;
  }
  return { group, parts, anchors };
}
