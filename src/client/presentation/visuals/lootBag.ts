import { ItemMeshBuilder } from '#client/models/meshBuilder/itemMeshBuilder.ts';
import { block } from '#client/models/meshBuilder/solids.ts';
import type { BufferGeometry } from '#scene/three.ts';

const CANVAS = 0x5d6850;
const FLAP = 0x505a45;
const WEBBING = 0x2f332a;
const BUCKLE = 0xb9b4a2;

/** A strapped canvas bag of 450 × 250 × 380 mm, centred on its origin. */
export function lootBagGeometry(): BufferGeometry {
  const bag = new ItemMeshBuilder()
    .add(block(450, 230, 360, 50), CANVAS, 0, -10, 0)
    .add(block(400, 70, 330, 28), FLAP, 0, 82, 0)
    .add(block(170, 110, 40, 14), FLAP, 0, -25, 172)
    .add(block(260, 12, 36, 4), WEBBING, 0, 121, 0);
  for (const x of [-130, 130]) {
    bag.add(block(40, 246, 372, 16), WEBBING, x, -1, 0).add(block(54, 44, 12, 4), BUCKLE, x, 20, 186);
  }
  return bag.build().geometry;
}
