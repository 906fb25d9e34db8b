import type { SurfaceEffect } from '#content/stock/models.ts';
import type { Bounds } from '#core/bounds.ts';
import { clamp } from '#core/math.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import { SpatialHash } from '#core/spatialHash.ts';
import { V } from '#core/vector.ts';
import type { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import type { StaticModel } from '#scene/staticModels/staticModel.ts';
import type { Object3D } from '#scene/three.ts';
import type {
  Anchor,
  BenchSpot,
  BoatCollider,
  BoatSpot,
  CircleCollider,
  LampHead,
  PlacedModel,
  Platform,
  Solid,
} from './mapRecord.ts';
import { type ModelBatch, modelMeshes } from './modelBatches.ts';
import type { RegionGrid } from './regionGrid.ts';
import { addShape, type ShapeOptions, type ShapeTile, shapeMeshes } from './shapeTiles.ts';
import type { ShapeKind } from './unitShapes.ts';

/** The default cell size of the spatial indexes. */
export const INDEX_CELL_METRES = 8;

/** Furniture counts as so many metres high where shadows are left out. */
const INDOOR_SHADOW = 0.2;

export interface BoxOptions {
  yaw?: number;
  rx?: number;
  rz?: number;
  /** 0xRRGGBB. */
  color?: number;
  /** Also adds a solid that blocks movement and shots, ignoring `rx` and `rz`. */
  solid?: boolean;
  effect?: SurfaceEffect;
}

interface PlaceOptions {
  /** The height of the model's base; defaults to the lowest terrain under it. */
  y?: number;
  scale?: number;
  collide?: boolean;
  effect?: SurfaceEffect;
  /** It stands under a roof, so that its shadow shows only from close by. */
  indoors?: boolean;
}

/** A rectangle of reserved ground. */
interface Claim {
  x0: number;
  x1: number;
  z0: number;
  z1: number;
}

interface Point {
  x: number;
  /** Defaults to the terrain height. */
  y?: number;
  z: number;
}

/**
 * The builder for a map's static content. It batches shapes and models into few meshes and records their colliders,
 * reserved ground and spots. Without a scene it records the same data and creates no meshes.
 */
export class Kit {
  readonly scene: Object3D | undefined;
  readonly grid: RegionGrid | undefined;
  readonly terrain: { heightAt(x: number, z: number): number };
  readonly lib: ModelLibrary | undefined;
  /** Tile sizes in metres for batching shapes and models. */
  readonly tileSize: number;
  readonly modelTile: number;

  /** Geometry pending until `finish`, in order of first use. */
  readonly tiles = new Map<string, ShapeTile>();
  readonly batches = new Map<string, ModelBatch>();
  readonly chunks: Object3D[] = [];
  modelCount = 0;
  trisPlaced = 0;

  /** The reachable area. Spatial hash entries are clamped to it, since a block may be kilometres wide. */
  reach: Bounds = { minX: -Infinity, maxX: Infinity, minZ: -Infinity, maxZ: Infinity };
  readonly claims = new SpatialHash<Claim>(8);
  solidIndex = new SpatialHash<Solid>(INDEX_CELL_METRES);
  colliderIndex = new SpatialHash<CircleCollider>(INDEX_CELL_METRES);
  platformIndex = new SpatialHash<Platform>(INDEX_CELL_METRES);
  solidCount = 0;
  colliderCount = 0;
  readonly platforms: Platform[] = [];

  readonly boatColliders: BoatCollider[] = [];
  readonly anchors = new Map<string, Anchor[]>();
  readonly interest: V[] = [];
  readonly spawns: V[] = [];
  readonly boatSpots: BoatSpot[] = [];
  readonly lamps: LampHead[] = [];
  readonly benches: BenchSpot[] = [];

  constructor(
    scene: Object3D | undefined,
    grid: RegionGrid | undefined,
    terrain: { heightAt(x: number, z: number): number },
    lib?: ModelLibrary,
    tileSize = 96,
    modelTile = 48,
  ) {
    this.scene = scene;
    this.grid = grid;
    this.terrain = terrain;
    this.lib = lib;
    this.tileSize = tileSize;
    this.modelTile = modelTile;
  }

  ground(x: number, z: number): number {
    return this.terrain.heightAt(x, z);
  }

  /** The lowest and highest of nine samples of the ground under a rectangle. */
  groundRange(x: number, z: number, w: number, d: number): { lo: number; hi: number } {
    let lo = Infinity;
    let hi = -Infinity;
    for (let i = -1; i <= 1; i++) {
      for (let j = -1; j <= 1; j++) {
        const y = this.ground(x + (i * w) / 2, z + (j * d) / 2);
        if (y < lo) lo = y;
        if (y > hi) hi = y;
      }
    }
    return { lo, hi };
  }

  /** Adds a named anchor. A `V` is stored by reference so that it can be shared; other points are copied. */
  anchor(name: string, p: Point): void {
    const spot = p instanceof V ? p : this.#onGround(p);
    const spots = this.anchors.get(name);
    if (spots) spots.push(spot);
    else this.anchors.set(name, [spot]);
  }

  /** Adds a spawn point, a point of interest, or both. */
  spot(p: Point, { spawn = true, interest = true }: { spawn?: boolean; interest?: boolean } = {}): void {
    const spot = this.#onGround(p);
    if (spawn) this.spawns.push(spot);
    if (interest) this.interest.push(spot);
  }

  shape(kind: ShapeKind, options: ShapeOptions = {}): void {
    if (this.scene) addShape(this.tiles, this.tileSize, kind, options);
  }

  /** A box of size (w, h, d) centred at (x, y, z). */
  box(x: number, y: number, z: number, w: number, h: number, d: number, options: BoxOptions = {}): void {
    const { yaw = 0, rx, rz, color } = options;
    this.shape('box', { x, y, z, sx: w, sy: h, sz: d, yaw, rx, rz, color });
    if (options.solid) this.solid(x, z, w, d, yaw, y - h / 2, y + h / 2, options.effect);
  }

  /** A box resting on the terrain, sunk slightly to cover slopes. Returns the height of its base. */
  block(
    x: number,
    z: number,
    w: number,
    h: number,
    d: number,
    options: BoxOptions & { base?: number } = {},
  ): number {
    const base = options.base ?? this.groundRange(x, z, w, d).lo - 0.1;
    this.box(x, base + h / 2, z, w, h, d, options);
    return base;
  }

  /** Places a library model centred on (x, z) and rotated by `yaw`. */
  place(id: string, x: number, z: number, yaw = 0, options: PlaceOptions = {}): StaticModel {
    const model = this.#model(id);
    const { scale = 1, collide = true } = options;
    const c = Math.cos(yaw);
    const s = Math.sin(yaw);
    const w = model.size.w * scale;
    const d = model.size.d * scale;
    const across = Math.abs(c) * w + Math.abs(s) * d;
    const down = Math.abs(s) * w + Math.abs(c) * d;
    const base = options.y ?? this.groundRange(x, z, across, down).lo;

    if (this.scene) {
      const tileI = Math.floor(x / this.modelTile);
      const tileJ = Math.floor(z / this.modelTile);
      const top = options.indoors ? INDOOR_SHADOW : base + model.size.h * scale - this.ground(x, z);
      for (const part of model.parts) {
        const { foliage = false } = model;
        const key = `${tileI},${tileJ},${part.material.uuid},${foliage}`;
        let batch = this.batches.get(key);
        if (!batch) {
          batch = { material: part.material, foliage, tileI, tileJ, items: [], verts: 0, idx: 0 };
          this.batches.set(key, batch);
        }
        batch.items.push({ part, x, y: base, z, c, s, scale, top });
        batch.verts += part.position.length / 3;
        batch.idx += part.index.length;
      }
    }
    this.modelCount++;
    this.trisPlaced += model.tris;
    if (!collide) return model;

    if (model.footprint.length > 0) this.claim(x, z, across / 2, down / 2);
    const inst: PlacedModel | undefined = model.ray && { ray: model.ray, x, y: base, z, c, s, scale, hit: 0 };
    const effect = options.effect ?? model.effect;
    for (const { x0, x1, z0, z1, ranges, walkable } of model.footprint) {
      const lx = ((x0 + x1) / 2) * scale;
      const lz = ((z0 + z1) / 2) * scale;
      const cx = x + lx * c + lz * s;
      const cz = z - lx * s + lz * c;
      const [w, d] = [(x1 - x0) * scale, (z1 - z0) * scale];
      for (const [lo, hi] of ranges) {
        const maxY = base + hi * scale;
        const solid = this.solid(cx, cz, w, d, yaw, base + lo * scale, maxY, effect);
        if (inst) solid.inst = inst;
        if (!walkable) continue;
        solid.walkable = true;
        this.platform(cx, cz, w, d, yaw, maxY);
      }
    }
    return model;
  }

  size(id: string): StaticModel['size'] {
    return this.#model(id).size;
  }

  /** Reserves the ground x ± hw, z ± hd. */
  claim(x: number, z: number, hw: number, hd: number): void {
    const claim = { x0: x - hw, x1: x + hw, z0: z - hd, z1: z + hd };
    this.claims.insert(claim, claim.x0, claim.z0, claim.x1, claim.z1);
  }

  /** Whether no claim overlaps x ± hw, z ± hd. Touching edges don't overlap. */
  isFree(x: number, z: number, hw: number, hd: number): boolean {
    const x0 = x - hw;
    const x1 = x + hw;
    const z0 = z - hd;
    const z1 = z + hd;
    return !this.claims
      .within(x0, z0, x1, z1)
      .some((claim) => claim.x0 < x1 && claim.x1 > x0 && claim.z0 < z1 && claim.z1 > z0);
  }

  /** A box collider of width `w` and depth `d` at (x, z), rotated by `yaw`. */
  solid(
    x: number,
    z: number,
    w: number,
    d: number,
    yaw: number,
    minY: number,
    maxY: number,
    effect: SurfaceEffect = 'stone',
  ): Solid {
    const solid: Solid = { rect: OrientedRect.ofBox(x, z, w, d, yaw), minY, maxY, effect };
    // Padded, so that a body touching the box from the next cell finds it there.
    this.#addToIndex(this.solidIndex, solid, x, z, Math.hypot(w, d) / 2 + 1);
    this.solidCount++;
    return solid;
  }

  /** A cylinder collider up to the height `top`. */
  circle(x: number, z: number, r: number, top: number, effect: SurfaceEffect = 'wood'): CircleCollider {
    const collider: CircleCollider = { x, z, r, top, effect };
    this.#addToIndex(this.colliderIndex, collider, x, z, r + 1);
    this.colliderCount++;
    return collider;
  }

  /** A walkable platform at the height `top`. */
  platform(x: number, z: number, w: number, d: number, yaw: number, top: number): Platform {
    const platform: Platform = { rect: OrientedRect.ofBox(x, z, w, d, yaw), top };
    this.#addToIndex(this.platformIndex, platform, x, z, Math.hypot(w, d) / 2);
    this.platforms.push(platform);
    return platform;
  }

  /** An authored box: a solid that, if it is walkable, also has a platform on top. */
  authoredSolid(
    x: number,
    z: number,
    w: number,
    d: number,
    yaw: number,
    minY: number,
    maxY: number,
    walkable: boolean,
  ): void {
    this.solid(x, z, w, d, yaw, minY, maxY).walkable = walkable;
    if (walkable) this.platform(x, z, w, d, yaw, maxY);
  }

  /** Builds meshes from everything added since the last call and adds them to the scene. */
  finish(): void {
    if (!this.scene) return;
    for (const mesh of [...shapeMeshes(this.tiles.values()), ...modelMeshes(this.batches.values())]) {
      this.scene.add(mesh);
      this.chunks.push(mesh);
    }
    this.tiles.clear();
    this.batches.clear();
  }

  #addToIndex<Item>(index: SpatialHash<Item>, item: Item, x: number, z: number, half: number): void {
    const { minX, maxX, minZ, maxZ } = this.reach;
    index.insert(
      item,
      clamp(x - half, minX, maxX),
      clamp(z - half, minZ, maxZ),
      clamp(x + half, minX, maxX),
      clamp(z + half, minZ, maxZ),
    );
  }

  #onGround({ x, y, z }: Point): V {
    return new V(x, y ?? this.ground(x, z), z);
  }

  #model(id: string): StaticModel {
    if (!this.lib) throw new Error(`Model "${id}" was not loaded (add it to a set in MODELS)`);
    return this.lib.get(id);
  }
}
