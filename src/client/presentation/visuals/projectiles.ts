// Projectile meshes, pointing along +z.

import { grenade } from '#client/models/items/handheld/thrown.ts';
import { BRASS, BRIGHT, GUNMETAL, HOLE, SIGNAL_RED } from '#client/models/meshBuilder/colors.ts';
import { block } from '#client/models/meshBuilder/solids.ts';
import { mat, shade, vertexColorMat } from '#scene/materials.ts';
import { type BufferGeometry, IcosahedronGeometry, type Material, Mesh } from '#scene/three.ts';
import { ItemMeshBuilder } from '../../models/meshBuilder/itemMeshBuilder.ts';

/** Adds four tail fins that start at `z`, with the given length and radial reach. */
function addFins(
  piece: ItemMeshBuilder,
  color: number,
  z: number,
  length: number,
  reach: number,
): ItemMeshBuilder {
  for (const turn of [0, 1, 2, 3]) {
    const angle = (turn * Math.PI) / 2;
    const [x, y] = [Math.cos(angle) * reach * 0.5, Math.sin(angle) * reach * 0.5];
    piece.add(block(reach, 5, length, 1.5), color, x, y, z + length / 2, 0, 0, angle);
  }
  return piece;
}

const rock = (): ItemMeshBuilder =>
  new ItemMeshBuilder().add({ faces: new IcosahedronGeometry(0.14).scale(1, 0.88, 1.06) }, 0x7d7a73);

const shell = (): ItemMeshBuilder =>
  new ItemMeshBuilder()
    .round(0x4c4c44, 0, [-300, 0, -300, 72, -290, 80, 60, 80, 190, 56, 290, 12, 300, 0], 10)
    .round(BRASS, 0, [-240, 79, -235, 86, -205, 86, -200, 79], 10)
    .round(BRIGHT, 0, [235, 38, 296, 12, 304, 0], 10);

const rocket = (): ItemMeshBuilder =>
  addFins(
    new ItemMeshBuilder()
      .round(0xd8d4c8, 0, [-450, 0, -450, 40, -430, 46, -410, 60, 250, 60, 262, 58, 262, 0], 10)
      .round(SIGNAL_RED, 0, [258, 58, 300, 56, 400, 32, 442, 12, 450, 0], 10)
      .round(GUNMETAL, 0, [-330, 59, -326, 63, -306, 63, -302, 59], 10)
      .round(HOLE, 0, [-451, 0, -451, 32, -440, 0], 8),
    GUNMETAL,
    -440,
    150,
    130,
  );

const bomb = (): ItemMeshBuilder =>
  addFins(
    new ItemMeshBuilder()
      .round(
        0x5a6056,
        0,
        [-700, 0, -700, 50, -420, 120, -200, 178, 250, 180, 480, 150, 660, 80, 740, 24, 750, 0],
        10,
      )
      .round(BRASS, 0, [330, 172, 334, 182, 374, 176, 378, 164], 10),
    0x4a4f48,
    -740,
    300,
    230,
  );

/** The hand grenade, scaled up to be visible in flight. */
const thrownGrenade = (): BufferGeometry => grenade().build().geometry.scale(2, 2, 2);

const SHAPES: ReadonlyMap<string, () => BufferGeometry> = new Map([
  ['grenade', thrownGrenade],
  ...Object.entries({ rock, shell, rocket, bomb }).map(
    ([kind, make]) => [kind, () => make().build().geometry] as const,
  ),
]);

interface Look {
  readonly geometry: BufferGeometry;
  readonly material: Material;
}

/** Caches one geometry and material per projectile kind. */
export class ProjectileMeshes {
  readonly #looks = new Map<string, Look>();

  /** An unknown kind is shown as a white rocket. */
  mesh(kind: string): Mesh {
    let look = this.#looks.get(kind);
    if (!look) {
      const shape = SHAPES.get(kind);
      look = {
        geometry: (shape ?? (() => rocket().build().geometry))(),
        material: shape ? vertexColorMat : mat(0xffffff),
      };
      this.#looks.set(kind, look);
    }
    return shade(new Mesh(look.geometry, look.material));
  }

  dispose(): void {
    for (const { geometry } of this.#looks.values()) geometry.dispose();
    this.#looks.clear();
  }
}
