import { V } from '#core/vector.ts';
import type { Kit } from '../../kit.ts';
import type { Anchor } from '../../mapRecord.ts';
import { helipad } from '../boxProps.ts';
import type { CityBlock } from '../cityLayout.ts';
import { SIDES } from '../frontage.ts';

/** Metres from a block's edge to the centre line of the adjacent street. */
const TO_STREET = 8;

/** Spawn anchors for earned vehicles: a helipad at (x, z), and tank anchors on the adjacent streets. */
export function vehicleDepot(kit: Kit, block: CityBlock, x: number, z: number): void {
  helipad(kit, x, z);
  kit.anchor('helipad', { x, z });
  for (const side of ['n', 's', 'w', 'e'] as const) {
    if (block.side[side] !== 'road') continue;
    const { nx, nz } = SIDES[side];
    const tankX = block.cx + nx * ((block.x1 - block.x0) / 2 + TO_STREET);
    const tankZ = block.cz + nz * ((block.z1 - block.z0) / 2 + TO_STREET);
    const spot: Anchor = new V(tankX, kit.ground(tankX, tankZ), tankZ);
    // Along the street.
    spot.heading = nx === 0 ? Math.PI / 2 : 0;
    kit.anchor('tankPark', spot);
  }
}
