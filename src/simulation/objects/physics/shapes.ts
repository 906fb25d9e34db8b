import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { assetCollision, creatorAsset, modelSize, solidBoxes } from '#content/documents/creatorProps.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { Euler, Quaternion } from '#scene/three.ts';
import { meshWorldPositions } from '../../map/staticMesh/meshWorldPositions.ts';
import type { ColliderDesc, Engine } from '../../physics/engine.ts';

interface Shape {
  readonly collider: ColliderDesc;
  /** The shapes of an object share its mass in this proportion. */
  readonly volume: number;
}

/** What an object collides with: its box, unless its asset has a closer shape. */
export function shapesOf(engine: Engine, definition: ObjectDefinition): readonly Shape[] {
  const { size } = definition;
  const collision = assetCollision(definition);
  if (collision === 'wheel') return [wheel(engine, definition)];
  if (collision !== 'footprint') return [cuboid(engine, size)];
  return (
    ramp(engine, definition) ??
    solidBoxes(definition).map(({ x, z, width, depth, low, high }) => {
      const shape = cuboid(engine, [width, high - low, depth]);
      shape.collider.setTranslation(x, (low + high - size[1]) / 2, z);
      return shape;
    })
  );
}

const cuboid = ({ ColliderDesc }: Engine, [width, height, depth]: Vector3Tuple): Shape => ({
  collider: ColliderDesc.cuboid(width / 2, height / 2, depth / 2),
  volume: width * height * depth,
});

/** A cylinder, which stands upright by default, laid along the axle. */
function wheel({ ColliderDesc }: Engine, definition: ObjectDefinition): Shape {
  const [width, height] = modelSize(definition);
  const axle = new Euler(0, definition.assetYaw ?? 0, Math.PI / 2, 'YXZ');
  const collider = ColliderDesc.cylinder(width / 2, height / 2);
  return { collider: collider.setRotation(new Quaternion().setFromEuler(axle)), volume: 1 };
}

function ramp({ ColliderDesc }: Engine, definition: ObjectDefinition): Shape[] | undefined {
  const { asset = '', assetYaw = 0 } = definition;
  const { slope } = creatorAsset(asset).creator;
  if (!slope) return undefined;
  const corners = meshWorldPositions({
    geometry: { positions: slope },
    position: [0, 0, 0],
    size: modelSize(definition),
    yaw: assetYaw,
  });
  const collider = ColliderDesc.convexHull(corners);
  return collider ? [{ collider, volume: 1 }] : undefined;
}
