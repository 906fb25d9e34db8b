import type { MapData, Shared } from '#content/documents/mapDocument.ts';
import { BoxGeometry, BufferAttribute, BufferGeometry, EdgesGeometry } from '#scene/three.ts';
import { isMarker } from '#studio/shared/runtime/authoringPatches.ts';

/** The box edges of all spawns, points and zones, which have no visual of their own, as one geometry of line segments. */
export function markerEdges(objects: Shared<MapData>['objects']): BufferGeometry {
  const unit = new EdgesGeometry(new BoxGeometry()).getAttribute('position');
  const markers = objects.filter(isMarker);
  const ends = new BufferAttribute(new Float32Array(markers.length * unit.count * 3), 3);
  let next = 0;
  for (const { position, size, yaw } of markers) {
    const [cos, sin] = [Math.cos(yaw), Math.sin(yaw)];
    for (let end = 0; end < unit.count; end++) {
      const x = unit.getX(end) * size[0];
      const y = unit.getY(end) * size[1];
      const z = unit.getZ(end) * size[2];
      ends.setXYZ(next++, position[0] + x * cos + z * sin, position[1] + y, position[2] - x * sin + z * cos);
    }
  }
  return new BufferGeometry().setAttribute('position', ends);
}
