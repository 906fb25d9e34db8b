import type { Box } from '#game/sandbox/workflow/transformPreview.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import {
  BoxGeometry,
  type BufferGeometry,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  type Vector3,
} from '#scene/three.ts';
import type { ViewportHelpers } from './viewportHelpers.ts';

export function showHelper(helper: Object3D, color: number): void {
  helper.visible = true;
  helper.traverse((part) =>
    (part as Partial<Mesh<BufferGeometry, MeshBasicMaterial>>).material?.color.setHex(color),
  );
}

export function placeBox(unitBox: Object3D, { position, size, yaw }: Box): void {
  unitBox.position.fromArray(position);
  unitBox.scale.fromArray(size);
  unitBox.rotation.y = yaw;
}

export function showBeam(
  beam: ViewportHelpers['gravityBeam'],
  from: Vector3,
  to: Box['position'],
  color: number,
): void {
  const ends = beam.geometry.getAttribute('position');
  ends.setXYZ(0, from.x, from.y, from.z).setXYZ(1, to[0], to[1], to[2]).needsUpdate = true;
  showHelper(beam, color);
}

export function showBoxes(group: Object3D, copies: readonly Box[], color: number): void {
  for (const surplus of group.children.slice(copies.length)) releaseVisual(surplus.removeFromParent());
  for (const [index, copy] of copies.entries()) {
    let box = group.children[index];
    if (!box) {
      // The offset keeps an unmoved box from z-fighting with its object.
      const look = {
        transparent: true,
        opacity: 0.25,
        depthWrite: false,
        polygonOffset: true,
        polygonOffsetUnits: -4,
      };
      box = new Mesh(new BoxGeometry(), new MeshBasicMaterial(look));
      group.add(box);
    }
    placeBox(box, copy);
  }
  showHelper(group, color);
}
