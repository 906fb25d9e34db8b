import { doorPanelPose, passageHit } from '#content/definitions/doorGeometry.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { runAll } from '#core/disposal.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import { SpatialHash } from '#core/spatialHash.ts';
import { V } from '#core/vector.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import type { NavGrid } from '../navigation/navGrid.ts';
import type { Actor } from '../world.ts';
import { checkDoor, createDoor, doorPlace, squareAround } from './createDoor.ts';
import { isObstructed } from './doorObstruction.ts';
import { type DoorsInWay, doorView, type Feet, passesDoor } from './doorPassage.ts';
import {
  type DoorDefinition,
  type DoorRecord,
  type DoorSnapshot,
  doorSnapshot,
  isOpen,
  panelRect,
  publicDoor,
} from './doorRecord.ts';
import { type DoorKeeper, swingDoor } from './doorSwing.ts';
import type { DoorAction, DoorReason, DoorWorld } from './doorWorld.ts';
import { Doorways, type PlacedDoors } from './doorways.ts';

/** Metres from the eye to a door that can be used. */
const REACH = 3.2;
/** A walker waits so many metres before a door that it opens. */
const WAIT = 2.5;
const NOBODY = {};

/**
 * The hinged doors of one world. Their leaves are solids of the map wherever they stand, so that people, shots and
 * sight meet them; navigation sees them through `navigationView`.
 */
export class DoorSystem implements DoorsInWay, DoorKeeper, PlacedDoors {
  readonly world: DoorWorld;
  /** In the order in which they were made. */
  list: readonly DoorRecord[] = [];
  readonly byId = new Map<string, DoorRecord>();
  /** Grows with every change that may open or close a way, so that walkers plan anew. */
  revision = 0;
  placements = 0;
  readonly #places = new SpatialHash<DoorRecord>();
  readonly #views = new WeakMap<NavGrid, { doorways: Doorways; byActor: WeakMap<object, NavGrid> }>();

  constructor(world: DoorWorld) {
    this.world = world;
    world.map.doorSystem = this;
  }

  create(definition: MapObject, { remote = false }: { remote?: boolean } = {}): DoorRecord {
    checkDoor(definition, this.world, this.byId);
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

  /** Puts leaf, solid, visual and body where the door stands at this fraction of its swing. */
  pose(door: DoorRecord, fraction = door.fraction): void {
    const { def, solid, group, pos } = door;
    const { solidIndex } = this.world.map;
    solidIndex.remove(solid, ...door.bounds);
    const pose = doorPanelPose(def, door.properties, fraction, door.swingAngle);
    pos.set(pose.x, def.position[1], pose.z);
    door.yaw = pose.yaw;
    solid.rect = panelRect(pose, def);
    door.bounds = squareAround(pose.x, pose.z, Math.hypot(def.size[0], def.size[2]) / 2 + 1);
    solidIndex.insert(solid, ...door.bounds);
    group.position.copy(pos);
    group.rotation.y = pose.yaw;
    if (!door.remote) this.world.physics?.syncDoor(door);
  }

  /** Moves and turns the shut door. */
  transform(id: string, position: readonly [number, number, number], yaw: number): void {
    const door = this.require(id);
    door.def.position = [...position];
    door.def.yaw = yaw;
    this.#places.remove(door, ...door.reach);
    Object.assign(door, doorPlace(door.def, door.properties.hingeDepth));
    this.#place(door);
    door.solid.minY = door.minY;
    door.solid.maxY = door.maxY;
    this.pose(door);
    this.revision++;
  }

  /** Whether the character can work doors at all. */
  hasHands(character: Actor | undefined): character is Actor {
    return (
      !!character?.alive && character.capabilities?.items !== false && this.world.hasCharacter(character)
    );
  }

  /** Whether the character may open or close the door; the running mode has the last word. */
  allowed(character: Actor | undefined, door: DoorRecord, action: DoorAction): boolean {
    const { world } = this;
    if (!this.hasHands(character)) return false;
    const answer = world.guard.run(
      'The mode hook canUseDoor',
      () => world.mode?.canUseDoor?.(character, doorSnapshot(door), action),
      undefined,
    );
    return answer === undefined ? action === 'close' || !door.locked : answer === true;
  }

  notify(door: DoorRecord, reason: DoorReason): void {
    const { guard, events, mode } = this.world;
    const snapshot = doorSnapshot(door);
    guard.run(
      'A listener to doorChanged',
      () => events.emit('doorChanged', { door: snapshot, reason }),
      undefined,
    );
    guard.run('The mode hook onDoorChanged', () => mode?.onDoorChanged?.(snapshot, reason), undefined);
  }

  /** Asks a door to open or close, on behalf of a character or of the world itself. False when it refuses. */
  setOpen(id: string, open: boolean, character?: Actor): boolean {
    const door = this.require(id);
    if (typeof open !== 'boolean') throw new Error('Door state must be boolean');
    if (door.remote || this.world.remote) return false;
    if (character && !this.allowed(character, door, open ? 'open' : 'close')) return false;
    const target = open ? 1 : 0;
    if (door.target === target) return true;

    const { swing, openAngle, hinge } = door.properties;
    if (open && door.fraction === 0 && swing === 'away' && character) {
      const isInFront = door.closed.toLocal(character.pos.x, character.pos.z).along >= 0;
      door.swingAngle = Math.abs(openAngle) * (isInFront === (hinge !== 'right') ? 1 : -1);
    }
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

  /** A character opens or closes a door that it can reach. */
  use(character: Actor, id: string): boolean {
    const door = this.require(id);
    const eye = character.eyeWorld(new V());
    const toLeaf = door.pos.clone().sub(eye);
    const distance = toLeaf.length();
    if (distance > REACH || distance === 0) return false;
    const hit = this.world.rayStatic(eye, toLeaf.divideScalar(distance), distance + 0.1);
    if (hit && hit.door !== id) return false;
    return this.setOpen(id, door.target === 0, character);
  }

  /** What the interact key offers a character that looks at a door. */
  interaction(character: Actor): { label: string; run: () => boolean } | undefined {
    const hit = this.world.rayStatic(character.eyeWorld(new V()), character.lookDir(new V()), REACH);
    const door = hit?.door === undefined ? undefined : this.byId.get(hit.door);
    if (!door) return undefined;
    const action = door.target === 1 ? 'close' : 'open';
    const verb = !this.allowed(character, door, action) ? 'Locked' : action === 'close' ? 'Close' : 'Open';
    return { label: `${verb} ${door.def.label || 'door'}`, run: () => this.use(character, door.id) };
  }

  /** Whether the leaf would meet something if it stood on this footprint. */
  obstructed(door: DoorRecord, footprint: OrientedRect): boolean {
    return isObstructed(this.world, door, footprint);
  }

  /** Moves every door toward what it was asked to do. */
  update(dt: number): void {
    for (const door of this.list) {
      // A listener may have taken it out meanwhile.
      if (this.byId.get(door.id) !== door || door.remote || door.fraction === door.target) continue;
      swingDoor(this, door, dt);
    }
  }

  along(a: Feet, b: Feet, radius: number): readonly DoorRecord[] {
    // The body is a square that may stand on its corner.
    const reach = radius * Math.SQRT2;
    const [x0, x1] = [Math.min(a.x, b.x) - reach, Math.max(a.x, b.x) + reach];
    const [z0, z1] = [Math.min(a.z, b.z) - reach, Math.max(a.z, b.z) + reach];
    const found = this.#places.within(x0, z0, x1, z1);
    if (found.length === 0) return found;
    return found.filter(
      ({ reach: [minX, minZ, maxX, maxZ] }) => minX <= x1 && maxX >= x0 && minZ <= z1 && maxZ >= z0,
    );
  }

  /** Whether a walking body gets straight from a to b past all doors, for a character or for nobody. */
  segmentAllowed(character: Actor | undefined, a: Feet, b: Feet, radius = 0.55, height = 1.8): boolean {
    const mayOpen = (door: DoorRecord): boolean => this.allowed(character, door, 'open');
    return this.along(a, b, radius).every((door) => passesDoor(door, a, b, radius, height, mayOpen));
  }

  /** The grid as a character sees it; the grid itself while there are no doors. */
  navigationView(grid: NavGrid, character?: Actor): NavGrid {
    if (this.list.length === 0) return grid;
    let seen = this.#views.get(grid);
    if (!seen) {
      seen = { doorways: new Doorways(grid, this), byActor: new WeakMap() };
      this.#views.set(grid, seen);
    }
    let view = seen.byActor.get(character ?? NOBODY);
    if (!view) {
      view = doorView(grid, this, seen.doorways, character);
      seen.byActor.set(character ?? NOBODY, view);
    }
    return view;
  }

  /** Opens the door on a walker's way to the next point. False while it has to wait. */
  preparePassage(character: Actor, next: Feet): boolean {
    const { pos, radius = 0.35, bodyHeight = 1.8 } = character;
    const distance = Math.hypot(next.x - pos.x, next.y - pos.y, next.z - pos.z);
    const shut = this.along(pos, next, radius).filter((door) => {
      const hit = passageHit(door.closed, door.minY, door.maxY, pos, next, radius, bodyHeight);
      return !isOpen(door) && hit !== undefined && hit * distance <= WAIT;
    });
    const door = shut.length > 1 ? this.list.find((candidate) => shut.includes(candidate)) : shut[0];
    if (!door) return true;
    if (this.allowed(character, door, 'open')) this.setOpen(door.id, true, character);
    return false;
  }

  remove(id: string): void {
    const door = this.require(id);
    const { map, physics, replication } = this.world;
    physics?.removeDoor(door);
    map.solidIndex.remove(door.solid, ...door.bounds);
    this.#places.remove(door, ...door.reach);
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

  /** Makes the map's own doors. One that can't be used is reported and left out. */
  restore(): void {
    for (const definition of this.world.map.doorDefinitions ?? []) {
      this.world.guard.run(`Door "${definition.id}"`, () => this.create(definition), undefined);
    }
  }

  #place(door: DoorRecord): void {
    this.#places.insert(door, ...door.reach);
    this.placements++;
  }
}
