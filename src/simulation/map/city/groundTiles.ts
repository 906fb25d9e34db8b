import { Box3, BufferGeometry, Group, Mesh, Sphere, Vector3 } from '#scene/three.ts';

/** Metres a tile. Smaller ones would spare more triangles and cost more draw calls. */
const TILE = 160;

/**
 * Cuts a drawn ground into square tiles, so that what lies behind the camera is not drawn. The tiles share the
 * vertices of the whole and differ in the triangles that they draw.
 */
export function tileGround(ground: Mesh<BufferGeometry>): Group {
  const { attributes } = ground.geometry;
  const position = attributes.position?.array ?? [];
  const tiles = new Map<string, number[]>();
  for (let vertex = 0; vertex * 3 < position.length; vertex += 3) {
    const column = Math.floor((position[vertex * 3] ?? 0) / TILE);
    const row = Math.floor((position[vertex * 3 + 2] ?? 0) / TILE);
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
    // The library would take the bounds of all vertices.
    const box = new Box3();
    for (const vertex of triangles) box.expandByPoint(corner.fromArray(position, vertex * 3));
    geometry.boundingSphere = box.getBoundingSphere(new Sphere());
    const tile = new Mesh(geometry, ground.material);
    tile.receiveShadow = ground.receiveShadow;
    group.add(tile);
  }
  return group;
}
