// Starting a round: the world is cleared and repopulated, a mode is chosen and instantiated, and all participants are
// admitted and spawned.
import type { DayClock } from '#content/stock/dayClock.ts';
import { DEATH_DEFAULTS } from '#content/stock/death.ts';
import { MATCH } from '#content/stock/match.ts';
import { callMode } from '#simulation/callMode.ts';
import type { Corpses } from '#simulation/corpses/corpses.ts';
import type { DoorSystem } from '#simulation/doors/doorSystem.ts';
import type { Pickups } from '#simulation/inventory/pickups/pickups.ts';
import { InventoryService } from '#simulation/inventory/service/inventoryService.ts';
import type { InventoryWorld } from '#simulation/inventory/service/serviceWorld.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { Physics } from '#simulation/physics/physics.ts';
import type { BoatColors } from '#simulation/vehicles/base/vehicleState.ts';
import type { Factions } from '../factions/factions.ts';
import type { Participant } from '../participant.ts';
import { chooseMode } from './chooseMode.ts';
import { type ClearedWorld, clearRound } from './clearRound.ts';
import type { ModeClass } from './modeClass.ts';
import { resolveModeId } from './resolveModeId.ts';
import type { RoundOptions } from './runningMode.ts';
import { join, type SessionWorld } from './session.ts';

export type RoundWorld = ClearedWorld &
  SessionWorld &
  InventoryWorld & {
    readonly map: BuiltMap;
    readonly dedicated: boolean;
    readonly corpses: Corpses;
    readonly doors: DoorSystem;
    readonly pickups: Pickups;
    readonly physics?: Physics | undefined;
    readonly factions: Factions;
    readonly daylight: DayClock;
    readonly replication: InventoryWorld['replication'] & { beginRound(): void; reconcile(): void };
    friendlyFire: boolean;
    settingUp: boolean;
    addBoat(typeId: string, colors: BoatColors, x: number, z: number, heading: number): unknown;
  };

export type Modes<World> = Readonly<Record<string, ModeClass<World> | undefined>>;

/** Ends the current round and starts a new one. On failure, the world is left without a mode. */
export function startRound<World extends RoundWorld>(
  world: World,
  modes: Modes<World>,
  options: RoundOptions,
): void {
  if (world.settingUp) throw new Error('A round is being prepared already');
  const wanted =
    options.mode === undefined ? options : { ...options, mode: resolveModeId(options.mode, modes) };
  world.settingUp = true;
  endRound(world);
  try {
    world.replication.beginRound();
    populateMap(world);
    createMode(world, modes, wanted);
    // Participants who join after this point are admitted by `join`.
    const present = world.participants;
    initializeSystems(world, wanted);
    const hour = startHourOf(world);
    setUp(world, present);
    if (startHourOf(world) !== hour) startClock(world);
  } catch (failure) {
    endRound(world);
    throw failure;
  } finally {
    world.settingUp = false;
  }
  spawnParticipants(world);
  world.physics?.spawnProps(world.map.def);
  world.replication.reconcile();
}

/** A failed clean-up of the previous round must not prevent the next one. */
const endRound = (world: ClearedWorld): void =>
  world.guard.run('The end of the round', () => clearRound(world), undefined);

/** For a map that names none. */
const DEFAULT_BOAT_COLORS: BoatColors = { wood: 0x8a5a34, trim: 0xe8e2d0 };

/** Spawns the map's pickups and boats. */
function populateMap(world: RoundWorld): void {
  const { map, pickups } = world;
  for (const { at, item, index = 0 } of map.def.pickups ?? []) {
    const spots = map.places(at);
    const spot = spots[index % spots.length];
    if (spot) pickups.addSpawn(item, spot, MATCH.pickupRespawn);
  }
  const { boatColors = [] } = map.def;
  for (const [index, { x, z, heading }] of map.boatSpots.entries()) {
    world.addBoat('rowboat', boatColors[index % boatColors.length] ?? DEFAULT_BOAT_COLORS, x, z, heading);
  }
}

function createMode<World extends RoundWorld>(
  world: World,
  modes: Modes<World>,
  options: RoundOptions,
): void {
  const { id, Mode } = chooseMode(modes, world.map, options.mode);
  world.modeId = id;
  world.modeClass = Mode;
  world.friendlyFire = MATCH.friendlyFire;
  world.packages.roles.useModeRoles(id, Mode.roles ?? {});
  // The mode's constructor may already use it.
  world.inventoryService = new InventoryService(world);
  world.mode = new Mode(world, options);
}

/** Initializes the world's systems for the new mode. */
function initializeSystems(world: RoundWorld, options: RoundOptions): void {
  const { mode, modeClass } = world;
  world.corpses.configure({ ...DEATH_DEFAULTS, ...modeClass?.death, ...options.death });
  world.resetView();
  world.doors.restore();
  world.factions.begin(mode?.factions?.());
  if (modeClass) world.packages.startRound(modeClass, options);
  startClock(world);
}

/** Undefined for a mode without a day/night cycle. Modes choose it in their constructor or in `setup`. */
const startHourOf = ({ mode }: RoundWorld): number | undefined =>
  mode?.dayNight ? (mode.startHour ?? 0) : undefined;

function startClock(world: RoundWorld): void {
  const hour = startHourOf(world);
  if (hour === undefined) world.daylight.stop();
  else world.daylight.start(hour);
}

function setUp(world: RoundWorld, present: readonly Participant[]): void {
  for (const participant of present)
    if (isStillJoined(world, participant)) callMode(world, 'admit', participant);
  if (!world.dedicated && world.participants.length === 0) join(world, { name: 'You', local: true });
  world.guard.watch('The mode hook setup', world.mode?.setup?.());
}

function spawnParticipants(world: RoundWorld): void {
  const { guard, mode } = world;
  guard.run('A deferred callback', () => mode?._runtime?.flush(), undefined);
  for (const participant of world.participants) {
    if (!participant.character && isStillJoined(world, participant)) callMode(world, 'join', participant);
  }
}

/** A mode hook may remove participants during the iteration. */
const isStillJoined = ({ participants }: RoundWorld, participant: Participant): boolean =>
  participants.includes(participant);
