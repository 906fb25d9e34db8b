import { Document, NodeIO } from '@gltf-transform/core';
import { perAxis, type Vector3Tuple } from '#core/vector.ts';
import { BoxGeometry, type BufferGeometry, CylinderGeometry } from '#scene/three.ts';

const WHEELS = {
  'Wheel-Front-Left': [0.9, 0.4, 1.4],
  wheel_front_right: [-0.9, 0.4, 1.4],
  'Wheel.Rear.Left': [0.9, 0.4, -1.4],
  wheelbackright: [-0.9, 0.4, -1.4],
} satisfies Record<string, Vector3Tuple>;

/** Tyre and rim, in centimetres. */
const WHEEL = [40, 24].map((radius) => new CylinderGeometry(radius, radius, 30).rotateZ(Math.PI / 2));

interface Options {
  readonly body?: BufferGeometry;
  /** Whether it faces -z. */
  readonly backward?: boolean;
  /** Whether +z is up in the file, and +y behind. */
  readonly zUp?: boolean;
  /** Units to a metre. */
  readonly unit?: number;
  /** Whether all objects have their origin at that of the scene. */
  readonly sharedOrigin?: boolean;
}

/**
 * A car whose wheels have other names than the preset's, one of which the model loader would change. They are modelled in
 * centimetres, under nodes that scale them down.
 */
export function sampleCar({
  body = new BoxGeometry(1.8, 1, 4),
  backward = false,
  zUp = false,
  unit = 1,
  sharedOrigin = false,
}: Options = {}): Promise<Uint8Array> {
  const document = new Document();
  const buffer = document.createBuffer();
  const scene = document.createScene();
  const add = (
    name: string,
    geometries: readonly BufferGeometry[],
    [x, y, z]: Vector3Tuple,
    scale = 1,
  ): void => {
    const at = zUp ? ([x, -z, y] as const) : ([x, y, z] as const);
    const mesh = document.createMesh();
    for (const geometry of geometries) {
      const turned = zUp ? geometry.clone().rotateX(Math.PI / 2) : geometry;
      const corners = Float32Array.from(
        turned.toNonIndexed().getAttribute('position').array,
        (value, index) => value + (sharedOrigin ? (at[index % 3] ?? 0) / scale : 0),
      );
      const positions = document.createAccessor().setType('VEC3').setArray(corners).setBuffer(buffer);
      mesh.addPrimitive(document.createPrimitive().setAttribute('POSITION', positions));
    }
    const node = document.createNode(name).setMesh(mesh);
    const size = scale * unit;
    if (!sharedOrigin) node.setTranslation(perAxis((axis) => at[axis] * unit));
    scene.addChild(node.setScale([size, size, size]));
  };
  add('Body', [body], [0, 1, 0]);
  const side = backward ? -1 : 1;
  for (const [name, [x, y, z]] of Object.entries(WHEELS)) add(name, WHEEL, [side * x, y, side * z], 0.01);
  return new NodeIO().writeBinary(document);
}
