import { type CleanUp, runAll } from '#core/disposal.ts';
import type { Rope } from '#simulation/physics/rope.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import { emptyData } from '../participant.ts';
import { type CharacterListWorld, removeCharacters } from '../step/removeCharacters.ts';
import type { RoundState } from './roundState.ts';

/** Per-round state that is emptied between rounds. */
interface Clearable {
  clear(): void;
}

export interface ClearedWorld extends CharacterListWorld, RoundState {
  vehicles: readonly Vehicle[];
  boats: readonly Boat[];
  ropes: readonly Rope[];
  hurtFlash: number;
  readonly modeCleanUps: CleanUp[];
  readonly corpses: CharacterListWorld['corpses'] & Clearable;
  readonly objects: Clearable;
  readonly doors: Clearable;
  readonly lighting: { reset(): unknown };
  readonly ordnance: Clearable;
  readonly projectiles: Clearable;
  readonly smoke: Clearable;
  readonly stealth: { reset(): void };
  readonly effects: Clearable;
  readonly pickups: Clearable;
  readonly physics?: Clearable | undefined;
  readonly paths: Clearable;
  readonly tankPaths: Clearable;
  readonly bodyNavigation: Map<string, { readonly paths: Clearable }>;
  /** Undefined until first used. */
  readonly chat: { reset(): void } | undefined;
  /** Resets the local player's camera for a new round. */
  readonly resetView: () => void;
}

/** Removes all round state from the world. Every step runs; failures are thrown at the end. */
export function clearRound(world: ClearedWorld): void {
  const { objects, doors, lighting, effects, pickups, physics, paths, tankPaths, bodyNavigation } = world;
  const disposers = (crafts: readonly (Vehicle | Boat)[]): CleanUp[] =>
    crafts.map((craft) => () => craft.dispose());
  runAll(
    [
      () => world.corpses.clear(),
      () => world.inventoryService?.dispose(),
      () => world.chat?.reset(),
      () => world.resetView(),
      // Before the world is emptied: the mode's clean-ups may still use their entities.
      () => world.guard.watch('The mode hook dispose', world.mode?.dispose?.()),
      () => runAll(world.modeCleanUps.splice(0)),
      () => world.packages.stopRound(),
      () => resetRoundState(world),
      () => objects.clear(),
      () => doors.clear(),
      () => lighting.reset(),
      // Remove occupants before their vehicles.
      () => removeCharacters(world, new Set(world.characters)),
      () => runAll([...disposers(world.vehicles), ...disposers(world.boats)]),
      () => {
        world.vehicles = [];
        world.boats = [];
        world.ropes = [];
        world.controllers = [];
        world.hurtFlash = 0;
      },
      () => world.ordnance.clear(),
      () => world.projectiles.clear(),
      () => effects.clear(),
      () => pickups.clear(),
      () => physics?.clear(),
      () => world.smoke.clear(),
      () => world.stealth.reset(),
      () => paths.clear(),
      () => tankPaths.clear(),
      () => {
        for (const { paths } of bodyNavigation.values()) paths.clear();
        bodyNavigation.clear();
      },
    ],
    'The round was not cleared cleanly',
  );
}

function resetRoundState(round: RoundState): void {
  round.mode = undefined;
  round.modeId = undefined;
  round.modeClass = undefined;
  round.inventoryService = undefined;
  round.result = null;
  round.winner = null;
  round.endTimer = -1;
  round.absent.clear();
  for (const participant of round.participants) {
    participant.character = undefined;
    participant.controller = undefined;
    participant.data = emptyData();
  }
}
