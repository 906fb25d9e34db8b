// Selects, orders and configures the package systems of a round.
import { deepMerge } from '#core/deepMerge.ts';
import { fieldsOf, isRecord, ownValue, recordKeys } from '#core/plainData.ts';
import type { ScriptData } from '#core/scriptValue.ts';
import type { RoundOptions } from '#game/world/rounds/runningMode.ts';
import type { Listen } from './api/events.ts';

type Settings = ScriptData;

/** Lives for one round. */
export interface PackageSystem {
  /** Called when the round begins. */
  start?(): void;
  /** Called every step while the round is playing. */
  update?(dt: number): void;
  /** Called when the round is cleared. */
  stop?(): void;
  /** Plain data for the mode, which calls `this.system(id).status()`. */
  status?(): unknown;
}

/** The constructor argument of a system. */
export interface SystemContext<Api = unknown> {
  readonly id: string;
  /** The API of the package that defined the system. */
  readonly api: Api;
  /** The package's defaults, overridden by the mode and then by the host. */
  readonly settings: Settings;
  /** Subscribes until the round ends; returns an unsubscribe function. */
  readonly on: Listen;
}

export interface SystemDefinition<Api = unknown> {
  /** Each round has an instance of its own. */
  readonly System: new (
    context: SystemContext<Api>,
  ) => PackageSystem;
  /** Defaults for what modes and hosts can set. */
  readonly settings?: Readonly<Settings>;
  /** Ids of the systems that must start first. */
  readonly requires?: readonly string[];
  /** Runs in every round, without being requested. */
  readonly autoStart?: boolean;
}

export const SYSTEM_FIELDS = recordKeys<keyof SystemDefinition>({
  System: true,
  settings: true,
  requires: true,
  autoStart: true,
});

export interface OwnedSystem<Api = unknown> {
  /** The id of the package that defined it. */
  readonly pkg: string;
  readonly def: SystemDefinition<Api>;
}

/** The statics of a mode class that select and configure systems. */
export interface SystemSelection {
  readonly label?: string;
  readonly requires?: readonly string[];
  readonly systemSettings?: Readonly<Record<string, Readonly<Settings>>>;
}

export function checkSystem(id: string, definition: unknown): void {
  const { System, requires = [], settings = {} } = fieldsOf(definition);
  if (typeof System !== 'function' || !System.prototype) throw new Error(`System ${id} needs a System class`);
  if (!Array.isArray(requires)) throw new Error(`System ${id} lists the systems that it requires`);
  if (!isRecord(settings)) throw new Error(`System ${id} has its settings in an object`);
}

/**
 * Returns the ids of a round's systems in topological order: without `withAutoStart`, only those that the mode and the
 * host ask for, and throws if one is missing. With it, missing ones are left out.
 */
export function systemOrder(
  systems: ReadonlyMap<string, Pick<OwnedSystem<never>, 'def'>>,
  mode: SystemSelection,
  options: RoundOptions,
  withAutoStart = true,
): string[] {
  const order: string[] = [];
  const seen = new Set<string>();
  const visit = (id: string, requirer: string): void => {
    if (seen.has(id)) return;
    const system = systems.get(id);
    if (!system && withAutoStart) return;
    if (!system) throw new Error(`${requirer} needs system "${id}", which no installed package provides`);
    seen.add(id);
    for (const required of system.def.requires ?? []) visit(required, `System ${id}`);
    order.push(id);
  };
  const always = [...systems].filter(([, { def }]) => withAutoStart && def.autoStart).map(([id]) => id);
  const added: readonly string[] = Array.isArray(options.systems) ? options.systems : [];
  for (const id of [...always, ...(mode.requires ?? []), ...added]) visit(id, mode.label || 'This mode');
  return order;
}

/** A system's settings: its defaults, overridden by the mode and then by the host. */
export const systemSettings = (
  id: string,
  { settings }: Pick<SystemDefinition, 'settings'>,
  mode: SystemSelection,
  options: RoundOptions,
): Settings =>
  deepMerge(settings, settingsOf(mode.systemSettings, id), settingsOf(options.systemSettings, id));

const settingsOf = (all: unknown, id: string): unknown => ownValue(fieldsOf(all), id);
