/*
 * Collects the solid triangles of a map's mesh objects and answers collision queries and raycasts
 * against them. Adding an object turns its geometry into world positions, which go both to a list
 * of physics bodies and to the meshes that the queries search. The first query after an addition
 * builds one search tree over all those meshes, and later queries reuse it. Most of the query
 * methods hand that tree to a function of their own, with the default step filled in where it is
 * optional.
 */
import type { MapObject, Shared } from '#content/documents/mapDocument.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import type { V } from '#core/vector.ts';
import type { MeshMaterials } from '#scene/meshMaterials.ts';
import { meshVisual } from '#scene/meshVisual.ts';
import type { Object3D } from '#scene/three.ts';
import { boxIntersectsTriangle } from '#scene/triangles/boxIntersectsTriangle.ts';
import type { Ceiling, MeshRayHit, MeshTriangle, StaticMeshes, WallContact } from '../staticMeshes.ts';
import { fits, floorsAt, hasHeadroom, supportHeight, wallContacts } from './capsuleQueries.ts';
import { ceilingOver } from './ceilingOver.ts';
import { meshWorldPositions } from './meshWorldPositions.ts';
import { pushOut } from './pushOut.ts';
import { type SolidMesh, SolidTriangles } from './solidTriangles.ts';

/**
 * The fallback for `wallContacts`, `fits` and `pushOut`. The other body queries make the caller
 * choose a step.
 */
const DEFAULT_STEP_METRES = 0.35;

/** The mesh objects of one map: filled during the build, then queried. */
export class StaticMeshIndex implements StaticMeshes {
  readonly physics: Float32Array[] = [];
  /**
   * Kept apart from `physics` for the bodies alone: queries search both kinds of mesh in the same
   * way.
   */
  readonly convex: Float32Array[] = [];
  readonly #meshes: SolidMesh[] = [];
  /** Built lazily on the first query. */
  #bvh: SolidTriangles | undefined;
  /**
   * Scratch list for `intersectsBox`, reused to avoid an allocation per call. Only the first
   * `count` entries belong to the current query.
   */
  readonly #found: number[] = [];

  /** Adds a mesh object: its collision if it is solid, and its visual if there is a scene. */
  add(
    object: MapObject,
    scene?: Object3D,
    kit?: { readonly chunks: Object3D[] },
    materials?: MeshMaterials,
  ): void {
    // Computed even for an object that isn't solid, because its visual needs the positions too.
    const positions = meshWorldPositions(object);
    this.#addSolid(object, positions, this.physics);
    if (!scene) return;
    const visual = meshVisual(object, positions, materials);
    visual.name = 'authoring-mesh';
    scene.add(visual);
    kit?.chunks.push(visual);
  }

  /** Adds the collision of a convex mesh, whose visual is drawn in another way. */
  addConvex(object: Shared<MapObject>): void {
    this.#addSolid(object, meshWorldPositions(object), this.convex);
  }

  #addSolid({ id, properties }: Shared<MapObject>, positions: Float32Array, bodies: Float32Array[]): void {
    // Only an explicit false opts out: a mesh without properties is solid and, below, walkable.
    if (properties?.solid === false) return;
    // Both lists hold the same array, not copies, so it must not be changed in place afterwards.
    bodies.push(positions);
    this.#meshes.push({ id, positions, walkable: properties?.walkable !== false });
    // Drops a tree that lacks the new mesh. Adding between queries therefore works, but costs a
    // full rebuild each time.
    this.#bvh = undefined;
  }

  get triangles(): readonly MeshTriangle[] {
    return this.#solid.rows();
  }

  /** Counts the triangles without creating their records. */
  get triangleCount(): number {
    return this.#solid.count;
  }

  heights(x: number, z: number): readonly number[] {
    return floorsAt(this.#solid, x, z);
  }

  ray(
    origin: V,
    direction: V,
    range: number,
    accept?: (row: MeshTriangle) => boolean,
  ): MeshRayHit | undefined {
    // Held for the whole call, since triangle numbers from the tree have a meaning only in the
    // build that they came from.
    const solid = this.#solid;
    const hit = solid.tree.ray(
      origin.x,
      origin.y,
      origin.z,
      direction.x,
      direction.y,
      direction.z,
      range,
      accept && ((triangle) => accept(solid.row(triangle))),
    );
    return hit && { t: hit.distance, effect: 'stone', mesh: solid.meshId(hit.triangle) };
  }

  wallContacts(p: V, height: number, radius: number, step = DEFAULT_STEP_METRES): WallContact[] {
    return wallContacts(this.#solid, p, height, radius, step);
  }

  fits(x: number, z: number, y: number, height: number, radius: number, step = DEFAULT_STEP_METRES): boolean {
    return fits(this.#solid, x, z, y, height, radius, step);
  }

  headroom(x: number, z: number, y: number, height: number, radius: number, step: number): boolean {
    return hasHeadroom(this.#solid, x, z, y, height, radius, step);
  }

  ceiling(
    x: number,
    z: number,
    y: number,
    height: number,
    radius: number,
    step: number,
  ): Ceiling | undefined {
    return ceilingOver(this.#solid, x, z, y, height, radius, step);
  }

  /**
   * The reach of a step counts from `fromY`, not from the feet. With feet at 0.3, `fromY` 0 and a
   * step of 0.35, a tread at 0.6 stays out of reach.
   */
  supportHeight(p: V, height: number, radius: number, step: number, fromY = p.y): number {
    return supportHeight(this.#solid, p, height, radius, step, fromY);
  }

  intersectsBox(rect: OrientedRect, minY: number, maxY: number): boolean {
    const { tree } = this.#solid;
    const { cx, cz, ux, uz, halfLen, halfWid } = rect;
    // Half the extent of the upright box around the turned rectangle. With half sides 1 and 0.1 at
    // 45°, both reaches are 0.707 + 0.071 = 0.778. The tree finds candidates in that larger box,
    // and the exact test below rejects those that miss the rectangle.
    const reachX = Math.abs(ux) * halfLen + Math.abs(uz) * halfWid;
    const reachZ = Math.abs(uz) * halfLen + Math.abs(ux) * halfWid;
    const found = this.#found;
    const count = tree.within(cx - reachX, minY, cz - reachZ, cx + reachX, maxY, cz + reachZ, found);
    for (let n = 0; n < count; n++) {
      if (boxIntersectsTriangle(rect, minY, maxY, tree.corners, found[n] ?? 0)) return true;
    }
    return false;
  }

  /**
   * Moves `p` itself and returns nothing.
   */
  pushOut(p: V, height: number, radius: number, step = DEFAULT_STEP_METRES): void {
    pushOut(this.#solid, p, height, radius, step);
  }

  get #solid(): SolidTriangles {
    this.#bvh ??= new SolidTriangles(this.#meshes);
    return this.#bvh;
  }
}
