import { clock } from '#core/clock.ts';
import { throwFailures } from '#core/disposal.ts';
import type { Events } from '#core/events.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Corpses } from '#simulation/corpses/corpses.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { Rope } from '#simulation/physics/rope.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import type { HasMode } from '#simulation/world.ts';
import { findRopes, type RopeWorld } from '../queries/ropes.ts';
import { checkEnd, type EndingWorld } from '../rounds/roundEnd.ts';
import { collideBoats } from './collideBoats.ts';
import type { Controller } from './controller.ts';
import { pruneCharacters } from './removeCharacters.ts';
import { separateCharacters } from './separateCharacters.ts';
import type { StepEvents, StepHooks } from './stepHooks.ts';

interface System {
  update(dt: number): void;
}

interface SteppedWorld extends HasMode<StepHooks>, EndingWorld {
  readonly guard: EndingWorld['guard'];
  readonly mode: EndingWorld['mode'];
  readonly disposed: boolean;
  readonly map: BuiltMap;
  readonly events: Events<StepEvents>;
  time: number;
  tick: number;
  /** Set to 1 when the viewer is hurt; decays to 0. */
  hurtFlash: number;
  controllers: readonly Controller[];
  characters: readonly Character[];
  vehicles: readonly Vehicle[];
  boats: readonly Boat[];
  ropes: readonly Rope[];
  readonly doors: System;
  readonly objects: System & RopeWorld['objects'] & { followBodies(): void };
  readonly physics?: (System & RopeWorld['physics']) | undefined;
  readonly smoke: System;
  readonly projectiles: System;
  readonly ordnance: System;
  readonly corpses: Corpses;
  readonly pickups: System;
  readonly abilities: System;
  readonly healing: System;
  readonly daylight: System;
  readonly paths: System;
  readonly tankPaths: System;
  readonly bodyNavigation: ReadonlyMap<string, System & { readonly isBuilding: boolean }>;
  readonly replication: { reconcile(): void };
  pushOut(pos: Character['pos'], height: number, radius: number): void;
}

/** Callers must split longer intervals into several steps. */
const MAX_STEP_SECONDS = 0.1;
export const HURT_FLASH_DECAY_PER_SECOND = 1.8;

type Stage = (world: SteppedWorld, dt: number) => void;

/**
 * The stages of a step, in order: controllers set input before characters move, hitboxes follow the final positions,
 * the mode sees the updated world, and listeners and replication see the finished step.
 */
const STAGES: readonly Stage[] = [
  ({ mode }, dt) => mode?._runtime?.update(dt),
  ({ doors }, dt) => doors.update(dt),
  ({ objects }, dt) => objects.update(dt),
  ({ smoke }, dt) => smoke.update(dt),
  (world, dt) => updateAll(world, 'A controller', world.controllers, dt),
  moveVehicles,
  (world, dt) => updateAll(world, 'A character', world.characters, dt),
  (world) => separateCharacters(world, world.characters),
  moveBoats,
  placeHitBoxes,
  ({ physics }, dt) => physics?.update(dt),
  ({ objects }) => objects.followBodies(),
  (world) => {
    world.ropes = findRopes(world);
  },
  ({ corpses }, dt) => corpses.update(dt),
  ({ inventoryService }) => inventoryService?.update(),
  ({ projectiles }, dt) => projectiles.update(dt),
  ({ ordnance }, dt) => ordnance.update(dt),
  ({ pickups }, dt) => pickups.update(dt),
  updateRound,
  pruneBoats,
  pruneCharacters,
  ({ paths }, dt) => paths.update(dt),
  ({ tankPaths }, dt) => tankPaths.update(dt),
  updateBodyPaths,
  (world, dt) => {
    world.hurtFlash = Math.max(0, world.hurtFlash - HURT_FLASH_DECAY_PER_SECOND * dt);
  },
  checkEnd,
  ({ mode }) => mode?._runtime?.flush(),
  ({ events }, dt) => events.emit('simulationStep', { dt }),
  ({ replication }) => replication.reconcile(),
];

/** Advances the world by `dt` seconds. A failing stage doesn't stop the others; failures are thrown at the end. */
export function stepWorld(world: SteppedWorld, dt: number): void {
  if (world.disposed) throw new Error('Cannot simulate a disposed world');
  if (!(dt >= 0 && dt <= MAX_STEP_SECONDS))
    throw new Error('Simulation step must be between 0 and 0.1 seconds');
  if (world.state === 'paused') return;
  world.time += dt;
  world.tick++;
  clock.t = world.time;
  let failures: unknown[] | undefined;
  for (const stage of STAGES) {
    try {
      stage(world, dt);
    } catch (failure) {
      failures ??= [];
      failures.push(failure);
    }
  }
  if (failures) throwFailures(failures, 'The step of the world');
}

/** Updates each item, isolating failures. */
function updateAll({ guard }: SteppedWorld, name: string, items: readonly System[], dt: number): void {
  for (const item of items) {
    try {
      item.update(dt);
    } catch (failure) {
      guard.report(name, failure);
    }
  }
}

const isPresent = ({ removed }: { readonly removed: boolean }): boolean => !removed;

function moveVehicles(world: SteppedWorld, dt: number): void {
  updateAll(world, 'A vehicle', world.vehicles, dt);
  if (!world.vehicles.every(isPresent)) world.vehicles = world.vehicles.filter(isPresent);
}

function moveBoats(world: SteppedWorld, dt: number): void {
  updateAll(world, 'A boat', world.boats, dt);
  // The physics engine separates hulls itself.
  if (!world.physics) collideBoats(world.boats, world.map);
}

function pruneBoats(world: SteppedWorld): void {
  if (!world.boats.every(isPresent)) world.boats = world.boats.filter(isPresent);
}

function placeHitBoxes({ characters, guard }: SteppedWorld): void {
  for (const character of characters) {
    try {
      character.updateHitbox();
    } catch (failure) {
      guard.report('The hit box of a character', failure);
    }
  }
}

/** The updates that only run in the `play` state. */
function updateRound(
  { state, mode, packages, abilities, healing, daylight, guard }: SteppedWorld,
  dt: number,
): void {
  if (state !== 'play') return;
  try {
    packages.update(dt);
  } catch (failure) {
    guard.report('A package system', failure);
  }
  try {
    guard.watch('The mode hook update', mode?.update?.(dt));
  } catch (failure) {
    guard.report('The mode hook update', failure);
  }
  abilities.update(dt);
  healing.update(dt);
  daylight.update(dt);
}

/** Grids are built one after another, since each takes the whole budget for that. */
function updateBodyPaths({ bodyNavigation }: SteppedWorld, dt: number): void {
  let hasBuilt = false;
  for (const navigation of bodyNavigation.values()) {
    const { isBuilding } = navigation;
    if (isBuilding && hasBuilt) continue;
    hasBuilt ||= isBuilding;
    navigation.update(dt);
  }
}
