import { type DoorPose, doorPanelPose, passageHit } from '#content/definitions/objects/doorGeometry.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { USE_REACH } from '#content/stock/character.ts';
import { runAll } from '#core/disposal.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import { SpatialHash } from '#core/spatialHash.ts';
import { V, type Vector3Like, type Vector3Tuple } from '#core/vector.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import { callMode } from '../callMode.ts';
import { emitGuarded } from '../emitGuarded.ts';
import type { NavGrid } from '../navigation/navGrid.ts';
import type { Actor } from '../world.ts';
import { createDoor, doorPlacement, squareAround, validateDoor, withoutModel } from './createDoor.ts';
import { isObstructed } from './doorObstruction.ts';
import { type DoorQueries, doorView, passesDoor } from './doorPassage.ts';
import {
  type DoorDefinition,
  type DoorRecord,
  type DoorSnapshot,
  doorSnapshot,
  isOpen,
  panelRect,
  publicDoor,
} from './doorRecord.ts';
import { type DoorSwingHost, swingAngleFor, swingDoor } from './doorSwing.ts';
import type { DoorAction, DoorReason, DoorWorld } from './doorWorld.ts';
import { Doorways, type PlacedDoors } from './doorways.ts';

/** A character waits this far from a door that it is opening. */
const WAIT_DISTANCE_METRES = 2.5;
const NO_CHARACTER = {};
const NO_DOORS: readonly DoorRecord[] = [];

/**
 * The hinged doors of one world. Each leaf is a solid in the map's index at its current pose, so it blocks movement,
 * shots and line of sight; navigation accounts for doors through `navigationView`.
 */
export class DoorSystem implements DoorQueries, DoorSwingHost, PlacedDoors {
  readonly world: DoorWorld;
  /** In creation order. */
  list: readonly DoorRecord[] = [];
  readonly byId = new Map<string, DoorRecord>();
  /** Incremented by every change that may open or block a path, so that characters replan. */
  revision = 0;
  placements = 0;
  readonly #swingIndex = new SpatialHash<DoorRecord>();
  /** The output of broad phase queries, which callers get a copy of. */
  readonly #found: DoorRecord[] = [];
  readonly #views = new WeakMap<NavGrid, { doorways: Doorways; byActor: WeakMap<object, NavGrid> }>();

  constructor(world: DoorWorld) {
    this.world = world;
    world.map.doorSystem = this;
  }

  create(definition: MapObject, { remote = false }: { remote?: boolean } = {}): DoorRecord {
    validateDoor(definition, this.world, this.byId);
    const door = createDoor(definition, this.world, remote);
    this.list = [...this.list, door];
    this.byId.set(door.id, door);
    this.#place(door);
    this.world.scene.add(door.group);
    this.revision++;
    try {
      this.pose(door);
    } catch (failure) {
      this.remove(door.id);
      throw failure;
    }
    return door;
  }

  snapshot(door: DoorRecord): DoorSnapshot {
    return doorSnapshot(door);
  }

  publicDefinition(door: DoorRecord): DoorDefinition {
    return publicDoor(door);
  }

  require(id: string): DoorRecord {
    const door = this.byId.get(id);
    if (!door) throw new Error(`Unknown door: ${id}`);
    return door;
  }

  /** Updates the leaf, solid, visual and rigid body for this fraction of the swing. */
  pose(door: DoorRecord, fraction = door.fraction): void {
    const { def, group, pos, swingAngle } = door;
    const pose = this.placeSolid(door, { fraction, swingAngle });
    pos.set(pose.x, def.position[1], pose.z);
    door.yaw = pose.yaw;
    group.position.copy(pos);
    group.rotation.y = pose.yaw;
    if (!door.remote) this.world.physics?.syncDoor(door);
  }

  /** Moves only what blocks bodies and rays. Returns the leaf's pose there. */
  placeSolid(
    door: DoorRecord,
    { fraction, swingAngle }: Pick<DoorRecord, 'fraction' | 'swingAngle'>,
  ): DoorPose {
    const { def, solid, properties } = door;
    const { solidIndex } = this.world.map;
    solidIndex.remove(solid, ...door.bounds);
    const pose = doorPanelPose(def, properties, fraction, swingAngle);
    solid.rect = panelRect(pose, def);
    door.bounds = squareAround(pose.x, pose.z, Math.hypot(def.size[0], def.size[2]) / 2 + 1);
    solidIndex.insert(solid, ...door.bounds);
    return pose;
  }

  /** Sets the closed door's position and yaw. */
  transform(id: string, position: Vector3Tuple, yaw: number): void {
    const door = this.require(id);
    door.def.position = [...position];
    door.def.yaw = yaw;
    this.#swingIndex.remove(door, ...door.reach);
    Object.assign(door, doorPlacement(door.def, door.properties.hingeDepth));
    this.#place(door);
    door.solid.minY = door.minY;
    door.solid.maxY = door.maxY;
    this.pose(door);
    this.revision++;
  }

  /** Whether the character can operate doors at all. */
  canOperateDoors(character: Actor | undefined): character is Actor {
    return !!character?.alive && character.capabilities.items !== false && this.world.hasCharacter(character);
  }

  /** Whether the character may open or close the door; the mode's hook overrides the lock. */
  allowed(character: Actor | undefined, door: DoorRecord, action: DoorAction): boolean {
    const { world } = this;
    if (!this.canOperateDoors(character)) return false;
    const verdict = world.guard.run(
      'The mode hook canUseDoor',
      () => world.mode?.canUseDoor?.(character, doorSnapshot(door), action),
      undefined,
    );
    return verdict === undefined ? action === 'close' || !door.locked : verdict === true;
  }

  notify(door: DoorRecord, reason: DoorReason): void {
    const snapshot = doorSnapshot(door);
    emitGuarded(this.world, 'doorChanged', { door: snapshot, reason });
    callMode(this.world, 'onDoorChanged', snapshot, reason);
  }

  /** Requests opening or closing, optionally on behalf of a character. Returns false when refused. */
  setOpen(id: string, open: boolean, character?: Actor): boolean {
    const door = this.require(id);
    if (typeof open !== 'boolean') throw new Error('Door state must be boolean');
    if (door.remote || this.world.remote) return false;
    if (character && !this.allowed(character, door, open ? 'open' : 'close')) return false;
    const target = open ? 1 : 0;
    if (door.target === target) return true;

    if (open && door.fraction === 0 && character) door.swingAngle = swingAngleFor(door, character.pos);
    door.target = target;
    door.blocked = false;
    this.revision++;
    this.notify(door, 'request');
    return true;
  }

  setLocked(id: string, locked: boolean): boolean {
    if (typeof locked !== 'boolean') throw new Error('Door lock must be boolean');
    const door = this.require(id);
    if (door.remote || this.world.remote) return false;
    door.locked = locked;
    this.revision++;
    this.notify(door, 'lock');
    return true;
  }

  /** Toggles a door if it is within the character's reach and line of sight. */
  use(character: Actor, id: string): boolean {
    const door = this.require(id);
    const eye = character.eyeWorld(new V());
    const toLeaf = door.pos.clone().sub(eye);
    const distance = toLeaf.length();
    if (distance > USE_REACH || distance === 0) return false;
    const hit = this.world.rayStatic(eye, toLeaf.divideScalar(distance), distance + 0.1);
    if (hit && hit.door !== id) return false;
    return this.setOpen(id, door.target === 0, character);
  }

  /** The interaction for the door that the character looks at. */
  interaction(character: Actor): { label: string; run: () => boolean } | undefined {
    const hit = this.world.rayStatic(character.eyeWorld(new V()), character.lookDir(new V()), USE_REACH);
    const door = hit?.door === undefined ? undefined : this.byId.get(hit.door);
    if (!door) return undefined;
    const action = door.target === 1 ? 'close' : 'open';
    const verb = !this.allowed(character, door, action) ? 'Locked' : action === 'close' ? 'Close' : 'Open';
    return {
      label: `${verb} ${door.def.label || 'door'}`,
      // Not `use`: the leaf is in reach, though its centre may not be.
      run: () => this.setOpen(door.id, door.target === 0, character),
    };
  }

  /** Whether the leaf would collide with anything at this footprint. */
  obstructed(door: DoorRecord, footprint: OrientedRect): boolean {
    return isObstructed(this.world, door, footprint);
  }

  /** Swings every door toward its target. */
  update(dt: number): void {
    for (const door of this.list) {
      // A listener may have removed it during this loop.
      if (this.byId.get(door.id) !== door || door.remote || door.fraction === door.target) continue;
      swingDoor(this, door, dt);
    }
  }

  along(a: Vector3Like, b: Vector3Like, radius: number): readonly DoorRecord[] {
    // The body is a square at any rotation, so use its half diagonal.
    const reach = radius * Math.SQRT2;
    const x0 = Math.min(a.x, b.x) - reach;
    const x1 = Math.max(a.x, b.x) + reach;
    const z0 = Math.min(a.z, b.z) - reach;
    const z1 = Math.max(a.z, b.z) + reach;
    const found = this.#swingIndex.within(x0, z0, x1, z1, this.#found);
    if (found.length === 0) return NO_DOORS;
    return found.filter(
      ({ reach: [minX, minZ, maxX, maxZ] }) => minX <= x1 && maxX >= x0 && minZ <= z1 && maxZ >= z0,
    );
  }

  /** Whether the doors let a body walk straight from a to b, with the character's permissions if there is one. */
  segmentAllowed(
    character: Actor | undefined,
    a: Vector3Like,
    b: Vector3Like,
    radius = 0.55,
    height = 1.8,
  ): boolean {
    const mayOpen = (door: DoorRecord): boolean => this.allowed(character, door, 'open');
    return this.along(a, b, radius).every((door) => passesDoor(door, a, b, radius, height, mayOpen));
  }

  /** The character's door-aware view of the grid; the grid itself if there are no doors. */
  navigationView(grid: NavGrid, character?: Actor): NavGrid {
    let cached = this.#views.get(grid);
    if (!cached) {
      if (this.list.length === 0) return grid;
      cached = { doorways: new Doorways(grid, this), byActor: new WeakMap() };
      this.#views.set(grid, cached);
    }
    cached.doorways.update();
    if (this.list.length === 0) return grid;
    let view = cached.byActor.get(character ?? NO_CHARACTER);
    if (!view) {
      view = doorView(grid, this, cached.doorways, character);
      cached.byActor.set(character ?? NO_CHARACTER, view);
    }
    return view;
  }

  /** The centre of a doorway whose leaf is stuck while opening, if the character stands within its swing. */
  doorwayBlockedBy({ pos, radius }: Actor): { x: number; z: number } | undefined {
    const door = this.list.find(({ blocked, target, closed, def, minY, maxY }) => {
      if (!blocked || target !== 1) return false;
      const isNear = Math.hypot(pos.x - closed.cx, pos.z - closed.cz) < 1.5 * def.size[0] + radius;
      return isNear && pos.y < maxY && pos.y > minY - 1;
    });
    return door && { x: door.closed.cx, z: door.closed.cz };
  }

  /** Opens the door between a character and its next waypoint. Returns false while the character must wait. */
  preparePassage(character: Actor, next: Vector3Like): boolean {
    const { pos, radius, bodyHeight } = character;
    const near = this.along(pos, next, radius);
    if (near.length === 0) return true;
    const distance = Math.hypot(next.x - pos.x, next.y - pos.y, next.z - pos.z);
    const closedDoors = near.filter((door) => {
      const hit = passageHit(door.closed, door.minY, door.maxY, pos, next, radius, bodyHeight);
      return !isOpen(door) && hit !== undefined && hit * distance <= WAIT_DISTANCE_METRES;
    });
    const door =
      closedDoors.length > 1
        ? this.list.find((candidate) => closedDoors.includes(candidate))
        : closedDoors[0];
    if (!door) return true;
    if (this.allowed(character, door, 'open')) this.setOpen(door.id, true, character);
    return false;
  }

  remove(id: string): void {
    const door = this.require(id);
    const { map, physics, replication } = this.world;
    physics?.removeDoor(door);
    map.solidIndex.remove(door.solid, ...door.bounds);
    this.#swingIndex.remove(door, ...door.reach);
    this.placements++;
    door.group.removeFromParent();
    releaseVisual(door.group, { textures: door.def.asset !== undefined });
    replication.untrack(door);
    this.byId.delete(id);
    this.list = this.list.filter((other) => other !== door);
    this.revision++;
  }

  clear(): void {
    runAll(
      this.list.map(
        ({ id }) =>
          () =>
            this.remove(id),
      ),
    );
  }

  /** Creates the map's own doors, plain if their pack lost the model. Invalid ones are reported and skipped. */
  restore(): void {
    const create = (door: MapObject): DoorRecord | undefined =>
      this.world.guard.run(`Door "${door.id}"`, () => this.create(door), undefined);
    for (const door of this.world.map.doorDefinitions ?? []) {
      if (!create(door) && (door.model ?? door.asset) !== undefined) create(withoutModel(door));
    }
  }

  #place(door: DoorRecord): void {
    this.#swingIndex.insert(door, ...door.reach);
    this.placements++;
  }
}
