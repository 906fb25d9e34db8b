import { VEHICLE_KINDS_SUPPORTED } from '#content/definitions/vehicles/vehicleSchema.ts';
import { isRecord } from '#core/plainData.ts';
import type { Controls } from './controlDefinitions.ts';
import type { ChassisKind } from './vehicleController.ts';

/** The controls and cameras that a mode selects for its players. */
export interface ModeControls {
  readonly controls?: {
    /** The on-foot profile; defaults to "shooter". */
    readonly input?: string;
    /** The profile of the mode's own UI actions. */
    readonly ui?: string;
    /** Replaces the "interface" profile. */
    readonly interface?: string;
    /** How all characters move, NPCs too; defaults to "humanoid". */
    readonly movement?: string;
    /** Controllers by chassis kind; each defaults to the controller named after the kind. */
    readonly vehicles?: { readonly [Kind in ChassisKind]?: string };
  };
  /** The cameras that players can choose from; the first is the default. */
  readonly views?: readonly string[];
  /** The camera used while the player is dead. */
  readonly deathCamera?: string;
}

export function validateMode(registry: Controls, { controls = {}, views = ['first'] }: ModeControls): void {
  registry.get('inputs', controls.input ?? 'shooter');
  for (const id of [controls.ui, controls.interface]) {
    if (id !== undefined && !registry.get('inputs', id).ui) throw new Error('Mode UI input needs ui:true');
  }
  registry.get('movement', controls.movement ?? 'humanoid');
  if (controls.vehicles !== undefined) validateVehicles(registry, controls.vehicles);
  if (!Array.isArray(views) || views.length === 0 || new Set(views).size < views.length) {
    throw new Error('A mode needs distinct camera views');
  }
  for (const id of views) {
    const { scopeView } = registry.get('cameras', id);
    if (scopeView) registry.get('cameras', scopeView);
  }
}

function validateVehicles(registry: Controls, chosen: object): void {
  const isKind = (kind: string): kind is ChassisKind =>
    (VEHICLE_KINDS_SUPPORTED as readonly string[]).includes(kind);
  if (!isRecord(chosen) || !Object.keys(chosen).every(isKind)) {
    throw new Error('Invalid mode vehicle controller selection');
  }
  for (const [kind, id] of Object.entries(chosen)) {
    const { kinds } = registry.get('vehicles', String(id));
    if (kinds && !kinds.includes(kind as ChassisKind)) {
      throw new Error(`Vehicle controller does not support ${kind}`);
    }
  }
}
