// A model shows a seat's occupant where it has a node whose `userData.occupant` (in glTF, `extras.occupant`) is the
// seat's index. The node lies on the seat, under the hips, and faces +Z. Without one, the occupant stays hidden.
import type { Vector3Tuple } from '#core/vector.ts';
import { Object3D } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { Tank } from '#simulation/vehicles/kinds/tank.ts';

const markers = new WeakMap<Object3D, Map<unknown, Object3D>>();

export function occupantMarker(seat: number, at: Vector3Tuple): Object3D {
  const marker = new Object3D();
  marker.userData.occupant = seat;
  marker.position.set(...at);
  return marker;
}

/** The node on which a character in a vehicle is drawn, if any. */
export function occupantMarkerOf({ vehicle, vseat }: CharacterState): Object3D | undefined {
  const group = vehicle?.group;
  if (!group) return undefined;
  let bySeat = markers.get(group);
  if (!bySeat) {
    const found = new Map<unknown, Object3D>();
    group.traverse((node) => found.set(node.userData.occupant, node));
    bySeat = found;
    markers.set(group, bySeat);
  }
  return bySeat.get(vseat);
}

/** The machine gun on a tank that a character stands behind, if any. */
export const mountedGunOf = ({ vehicle, vseat }: CharacterState): Object3D | undefined =>
  vehicle instanceof Tank && vseat === 1 ? vehicle.parts.mg : undefined;
