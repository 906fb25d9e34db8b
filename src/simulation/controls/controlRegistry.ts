import { INTERFACE_INPUT, SHOOTER_INPUT, VEHICLE_INPUT } from '#content/definitions/input/builtinInputs.ts';
import { controlId } from '#content/definitions/input/inputBindings.ts';
import type { InputAction } from '#content/definitions/input/inputProfile.ts';
import type { CleanUp } from '#core/disposal.ts';
import { cloneData } from '#core/plainData.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import { BUILTIN_CAMERAS } from './builtinCameras.ts';
import { HUMANOID_MOVEMENT, NOCLIP_MOVEMENT } from './builtinMovement.ts';
import { type ControlDefinitions, type ControlKind, controlDefinition } from './controlDefinitions.ts';
import { deriveControl } from './deriveControl.ts';
import { type ModeControls, validateMode } from './modeControls.ts';
import { BUILTIN_VEHICLE_CONTROLLERS } from './vehicleLaws/builtinVehicleControllers.ts';

interface Row<Kind extends ControlKind> {
  readonly owner: string;
  readonly def: ControlDefinitions[Kind];
}
type Tables = { readonly [Kind in ControlKind]: Map<string, Row<Kind>> };

/** The public description of a definition. */
export interface ControlDescription {
  readonly id: string;
  readonly kind: ControlKind;
  readonly owner: string;
  readonly apiVersion: 1;
  readonly label: string;
  /** Input profiles only. */
  readonly ui?: boolean;
  readonly actions?: Record<string, InputAction>;
}

/** A world's input profiles and movement, camera and vehicle controllers: built-in, then from packages and modes. */
export class ControlRegistry implements Restorable {
  readonly tables: Tables = {
    inputs: new Map(),
    movement: new Map(),
    cameras: new Map(),
    vehicles: new Map(),
  };

  constructor() {
    for (const profile of [INTERFACE_INPUT, SHOOTER_INPUT, VEHICLE_INPUT]) {
      this.define('inputs', profile.id, profile, 'engine');
    }
    for (const [id, controller] of Object.entries(BUILTIN_VEHICLE_CONTROLLERS)) {
      this.define('vehicles', id, controller, 'engine');
    }
    this.define('movement', 'humanoid', HUMANOID_MOVEMENT, 'engine');
    this.define('movement', 'engine.noclip', NOCLIP_MOVEMENT, 'engine');
    for (const [id, camera] of Object.entries(BUILTIN_CAMERAS)) this.define('cameras', id, camera, 'engine');
  }

  capture(): CleanUp {
    return captureGrowth(...Object.values(this.tables));
  }

  define(kind: string, id: string, definition: unknown, owner: string): void {
    const table = this.#table(kind);
    if (!table || !controlId(id) || table.has(id)) {
      throw new Error(`Invalid or duplicate control definition: ${id}`);
    }
    table.set(id, { owner, def: controlDefinition(kind as ControlKind, id, definition) });
  }

  /** Defines a modified copy of any owner's definition. Returns the new id. */
  derive(kind: ControlKind, id: string, baseId: string, changes: unknown, owner: string): string {
    this.define(kind, id, deriveControl(kind, this.get(kind, baseId), changes), owner);
    return id;
  }

  get<Kind extends ControlKind>(kind: Kind, id: string): ControlDefinitions[Kind] {
    const def = this.tables[kind].get(id)?.def;
    if (!def) throw new Error(`Unknown ${kind} controller: ${id}`);
    // Throws if the input profile is missing. Checking on lookup spares vehicles and modes that don't use it.
    if (kind === 'vehicles' && 'input' in def && def.input) this.get('inputs', def.input);
    return def;
  }

  /** Throws for the first definition that the mode needs and this world lacks. */
  validateMode(mode: ModeControls): void {
    validateMode(this, mode);
  }

  describe(kind: ControlKind, id: string): ControlDescription {
    const row = this.#table(kind)?.get(id);
    if (!row) throw new Error('Unknown control definition');
    const { owner, def } = row;
    return Object.freeze({
      id,
      kind,
      owner,
      apiVersion: 1 as const,
      label: def.label ?? id,
      ...('actions' in def && { ui: def.ui === true, actions: cloneData({ ...def.actions }) }),
    });
  }

  list(kind: ControlKind): ControlDescription[] {
    return Array.from(this.#table(kind)?.keys() ?? [], (id) => this.describe(kind, id));
  }

  #table(kind: string): Map<string, Row<ControlKind>> | undefined {
    return Object.hasOwn(this.tables, kind) ? this.tables[kind as 'inputs'] : undefined;
  }
}
