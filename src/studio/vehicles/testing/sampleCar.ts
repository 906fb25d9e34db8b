import { Document, NodeIO } from '@gltf-transform/core';
import type { Vector3Tuple } from '#core/vector.ts';
import { BoxGeometry, type BufferGeometry } from '#scene/three.ts';

const WHEELS = {
  'Wheel-Front-Left': [0.9, 0.4, 1.4],
  wheel_front_right: [-0.9, 0.4, 1.4],
  'Wheel.Rear.Left': [0.9, 0.4, -1.4],
  wheelbackright: [-0.9, 0.4, -1.4],
} satisfies Record<string, Vector3Tuple>;

/** A car whose wheels have other names than the preset's, one of which the model loader would change. */
export function sampleCar(body: BufferGeometry = new BoxGeometry(1.8, 1, 4)): Promise<Uint8Array> {
  const document = new Document();
  const buffer = document.createBuffer();
  const scene = document.createScene();
  const add = (name: string, geometry: BufferGeometry, at: Vector3Tuple): void => {
    const corners = new Float32Array(geometry.toNonIndexed().getAttribute('position').array);
    const positions = document.createAccessor().setType('VEC3').setArray(corners).setBuffer(buffer);
    const mesh = document
      .createMesh()
      .addPrimitive(document.createPrimitive().setAttribute('POSITION', positions));
    scene.addChild(
      document
        .createNode(name)
        .setMesh(mesh)
        .setTranslation([...at]),
    );
  };
  add('Body', body, [0, 1, 0]);
  for (const [name, at] of Object.entries(WHEELS)) add(name, new BoxGeometry(0.3, 0.8, 0.8), at);
  return new NodeIO().writeBinary(document);
}
