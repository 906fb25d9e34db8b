import { isRecord } from '#core/plainData.ts';
import type { Controls } from './controlChecks.ts';
import { CHASSIS_KINDS, type ChassisKind } from './vehicleController.ts';

/** How the players of a mode are steered and seen. */
export interface ModeControls {
  readonly controls?: {
    /** On foot; "shooter" when absent. */
    readonly input?: string;
    /** The mode's own actions of the interface. */
    readonly ui?: string;
    /** In place of the profile "interface". */
    readonly interface?: string;
    /** "humanoid" when absent. */
    readonly movement?: string;
    /** By the kind of vehicle; each has a controller of its own name. */
    readonly vehicles?: { readonly [Kind in ChassisKind]?: string };
  };
  /** The cameras that players can choose from, the usual one first. */
  readonly views?: readonly string[];
  /** The camera that shows the dead what became of them. */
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
  const isKind = (kind: string): kind is ChassisKind => (CHASSIS_KINDS as readonly string[]).includes(kind);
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
