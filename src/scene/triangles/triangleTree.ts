// A bounding volume hierarchy (BVH) of triangles. The library builds it; the traversals are written here, because the
// game runs them thousands of times a second.
import { MeshBVH } from 'three-mesh-bvh';
import { BufferAttribute, BufferGeometry } from '#scene/three.ts';
import { triHit } from './triHit.ts';

interface TreeHit {
  /** The triangle's number in the tree. */
  triangle: number;
  /** From the ray's origin, in lengths of its direction. */
  distance: number;
}

/** Triangles per BVH leaf. */
const MAX_LEAF_TRIANGLES = 6;
/** The BVH builder's depth limit, which also bounds the traversal stack. */
const MAX_DEPTH = 64;

export class TriangleTree {
  /** The triangles in the tree's own order, nine numbers each: neighbours in space are neighbours here. */
  readonly corners: Float32Array;
  /** Where each stood in the list that the tree was made from. */
  readonly source: Uint32Array;

  /** The boxes, each before its two halves: six numbers, the lowest corner and the highest. */
  readonly #boxes: Float32Array;
  /** The box to go on with when one is passed over. */
  readonly #next: Int32Array;
  /** The first triangle and the number of triangles of a smallest box; the axis across which others are halved. */
  readonly #first: Int32Array;
  readonly #count: Int32Array;
  readonly #waiting = new Int32Array(MAX_DEPTH);

  /** Takes nine finite numbers a triangle, and leaves them as they are. */
  constructor(corners: Float32Array) {
    const triangles = corners.length / 9;
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new BufferAttribute(corners, 3));
    const nodes =
      triangles === 0
        ? []
        : nodesOf(new MeshBVH(geometry, { targetLeafSize: MAX_LEAF_TRIANGLES, verbose: false }), triangles);
    this.corners = new Float32Array(corners.length);
    this.source = new Uint32Array(triangles);
    for (let triangle = 0; triangle < triangles; triangle++) {
      const from = (geometry.index?.getX(triangle * 3) ?? 0) / 3;
      this.source[triangle] = from;
      this.corners.set(corners.subarray(from * 9, from * 9 + 9), triangle * 9);
    }

    this.#boxes = new Float32Array(nodes.length * 6);
    this.#next = new Int32Array(nodes.length);
    this.#first = new Int32Array(nodes.length);
    this.#count = new Int32Array(nodes.length);
    const open: { node: number; depth: number }[] = [];
    const close = (depth: number, next: number): void => {
      while ((open.at(-1)?.depth ?? -1) >= depth) this.#next[open.pop()?.node ?? 0] = next;
    };
    nodes.forEach(({ depth, box, first, count }, node) => {
      close(depth, node);
      open.push({ node, depth });
      // A little wider than the triangles: a ray along a wall's very edge must not slip past its box.
      box.forEach((edge, side) => {
        const margin = 1e-4 + Math.abs(edge) * 1e-6;
        this.#boxes[node * 6 + side] = side < 3 ? edge - margin : edge + margin;
      });
      this.#first[node] = first;
      this.#count[node] = count;
    });
    close(0, nodes.length);
  }

  /** Writes the indices of the triangles near a box into `out` and returns their count. */
  within(
    minX: number,
    minY: number,
    minZ: number,
    maxX: number,
    maxY: number,
    maxZ: number,
    out: number[],
  ): number {
    const boxes = this.#boxes;
    const next = this.#next;
    const nodes = next.length;
    let found = 0;
    let node = 0;
    while (node < nodes) {
      const at = node * 6;
      if (
        (boxes[at] ?? 0) > maxX ||
        (boxes[at + 3] ?? 0) < minX ||
        (boxes[at + 2] ?? 0) > maxZ ||
        (boxes[at + 5] ?? 0) < minZ ||
        (boxes[at + 1] ?? 0) > maxY ||
        (boxes[at + 4] ?? 0) < minY
      ) {
        node = next[node] ?? nodes;
        continue;
      }
      const first = this.#first[node] ?? 0;
      const count = this.#count[node] ?? 0;
      for (let triangle = first; triangle < first + count; triangle++) out[found++] = triangle;
      node++;
    }
    return found;
  }

  /** The first triangle, seen from either side, that a ray meets before `range`. */
  ray(
    ox: number,
    oy: number,
    oz: number,
    dx: number,
    dy: number,
    dz: number,
    range: number,
    accept?: (triangle: number) => boolean,
  ): TreeHit | undefined {
    const { corners } = this;
    const boxes = this.#boxes;
    const waiting = this.#waiting;
    // A direction without a part along an axis takes forever to cross it, but still counts in finite numbers.
    const ix = 1 / (dx || 1e-30);
    const iy = 1 / (dy || 1e-30);
    const iz = 1 / (dz || 1e-30);
    const nearX = ix >= 0 ? 0 : 3;
    const nearY = iy >= 0 ? 1 : 4;
    const nearZ = iz >= 0 ? 2 : 5;
    let best = range;
    let hit = -1;
    let left = this.#next.length > 0 ? 1 : 0;
    waiting[0] = 0;
    while (left > 0) {
      let node = waiting[--left] ?? 0;
      for (;;) {
        const at = node * 6;
        const enterX = ((boxes[at + nearX] ?? 0) - ox) * ix;
        const enterY = ((boxes[at + nearY] ?? 0) - oy) * iy;
        const enterZ = ((boxes[at + nearZ] ?? 0) - oz) * iz;
        const leaveX = ((boxes[at + 3 - nearX] ?? 0) - ox) * ix;
        const leaveY = ((boxes[at + 5 - nearY] ?? 0) - oy) * iy;
        const leaveZ = ((boxes[at + 7 - nearZ] ?? 0) - oz) * iz;
        const enter = Math.max(enterX, enterY, enterZ, 0);
        if (enter > Math.min(leaveX, leaveY, leaveZ, best)) break;

        const count = this.#count[node] ?? 0;
        const first = this.#first[node] ?? 0;
        if (count === 0) {
          // The half on the ray's side comes first, so that what lies behind its hits is never opened.
          const low = node + 1;
          const high = this.#next[low] ?? 0;
          const rising = first === 0 ? ix >= 0 : first === 1 ? iy >= 0 : iz >= 0;
          waiting[left++] = rising ? high : low;
          node = rising ? low : high;
          continue;
        }
        for (let triangle = first; triangle < first + count; triangle++) {
          const distance = triHit(corners, triangle * 9, ox, oy, oz, dx, dy, dz);
          if (distance < best && (accept === undefined || accept(triangle))) {
            best = distance;
            hit = triangle;
          }
        }
        break;
      }
    }
    return hit < 0 ? undefined : { triangle: hit, distance: best };
  }
}

interface Node {
  depth: number;
  box: Float32Array;
  /** A smallest box's first triangle and their number; else the axis and 0. */
  first: number;
  count: number;
}

/** The library's boxes, each before its two halves. */
function nodesOf(tree: MeshBVH, triangles: number): Node[] {
  const nodes: Node[] = [];
  let last: Node | undefined;
  // The library counts up to 65,535 triangles a box; where one begins and the next one does holds for any number.
  const endAt = (triangle: number): void => {
    if (last) last.count = triangle - last.first;
  };
  tree.traverse((depth, isLeaf, box, firstOrAxis) => {
    const node: Node = { depth, box, first: firstOrAxis, count: 0 };
    nodes.push(node);
    if (!isLeaf) return;
    endAt(firstOrAxis);
    last = node;
  });
  endAt(triangles);
  return nodes;
}
