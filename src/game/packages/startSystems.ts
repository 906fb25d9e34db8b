import { type CleanUp, runAll } from '#core/disposal.ts';
import type { Guard } from '#core/guard.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { RoundOptions } from '#game/world/rounds/runningMode.ts';
import type { PackageEvent } from '../world/worldEvents.ts';
import type { PackageApi } from './packageApi.ts';
import {
  type OwnedSystem,
  type PackageSystem,
  type SystemSelection,
  systemOrder,
  systemSettings,
} from './roundSystems.ts';

interface SystemRunner {
  readonly guard: Guard;
  readonly systemDefs: ReadonlyMap<string, OwnedSystem<PackageApi>>;
  readonly apis: ReadonlyMap<string, PackageApi>;
  readonly running: Map<string, PackageSystem>;
  untilRoundEnds(end: CleanUp): CleanUp;
}

/**
 * Creates a round's systems, then starts them. A failing system that the mode or the host asked for fails the round;
 * any other is reported and left out, together with those that require it.
 */
export function startSystems(runner: SystemRunner, mode: SystemSelection, options: RoundOptions): void {
  const { guard, systemDefs, apis, running } = runner;
  const requested = systemOrder(systemDefs, mode, options, false);
  const subscriptions = new Map<string, CleanUp[]>();

  const attempt = (id: string, step: (system: OwnedSystem<PackageApi>) => unknown): void => {
    const owned = systemDefs.get(id);
    if (!owned) return;
    const owner = `The system ${id} of package ${owned.pkg}`;
    try {
      const missing = owned.def.requires?.find((required) => !subscriptions.has(required));
      if (missing) throw new Error(`it needs system "${missing}", which is missing or failed`);
      guard.watch(owner, step(owned));
    } catch (failure) {
      if (requested.includes(id))
        throw new Error(`${owner} failed: ${reasonOf(failure)}`, { cause: failure });
      guard.report(owner, failure);
      const system = running.get(id);
      running.delete(id);
      guard.run(owner, () => runAll([() => system?.stop?.(), ...(subscriptions.get(id) ?? [])]), undefined);
      subscriptions.delete(id);
    }
  };

  const order = systemOrder(systemDefs, mode, options);
  for (const id of order) subscriptions.set(id, []);
  for (const id of order) {
    attempt(id, ({ pkg, def }) => {
      const api = apis.get(pkg);
      if (!api) throw new Error(`System ${id} has no package`);
      const on = (name: string, handler: (event: unknown) => void): CleanUp => {
        const unsubscribe = runner.untilRoundEnds(api.events.on(name as PackageEvent, handler));
        subscriptions.get(id)?.push(unsubscribe);
        return unsubscribe;
      };
      const settings = systemSettings(id, def, mode, options);
      running.set(id, new def.System(Object.freeze({ id, api, settings, on })));
    });
  }
  for (const [id, system] of running) attempt(id, () => system.start?.());
}
