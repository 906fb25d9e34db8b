import { Box3, BufferGeometry, Group, Mesh, Sphere, Vector3 } from '#scene/three.ts';

/** Smaller tiles would cull more triangles but cost more draw calls. */
const TILE_METRES = 160;

/**
 * Splits the terrain mesh into square tiles for frustum culling. The tiles share the vertex buffers and have their own
 * index buffers.
 */
export function tileGround(ground: Mesh<BufferGeometry>): Group {
  const { attributes } = ground.geometry;
  const position = attributes.position?.array ?? [];
  const tiles = new Map<string, number[]>();
  for (let vertex = 0; vertex * 3 < position.length; vertex += 3) {
    const column = Math.floor((position[vertex * 3] ?? 0) / TILE_METRES);
    const row = Math.floor((position[vertex * 3 + 2] ?? 0) / TILE_METRES);
    const key = `${column},${row}`;
    let triangles = tiles.get(key);
    if (!triangles) {
      triangles = [];
      tiles.set(key, triangles);
    }
    triangles.push(vertex, vertex + 1, vertex + 2);
  }

  const corner = new Vector3();
  const group = new Group();
  group.name = ground.name;
  for (const triangles of tiles.values()) {
    const geometry = new BufferGeometry();
    for (const [name, attribute] of Object.entries(attributes)) geometry.setAttribute(name, attribute);
    geometry.setIndex(triangles);
    // three.js would compute the bounds from all vertices, ignoring the index.
    const box = new Box3();
    for (const vertex of triangles) box.expandByPoint(corner.fromArray(position, vertex * 3));
    geometry.boundingSphere = box.getBoundingSphere(new Sphere());
    const tile = new Mesh(geometry, ground.material);
    tile.receiveShadow = ground.receiveShadow;
    group.add(tile);
  }
  return group;
}
