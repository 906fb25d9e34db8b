import { INTERFACE_INPUT, SHOOTER_INPUT, VEHICLE_INPUT } from '#content/definitions/builtinInputs.ts';
import { controlId } from '#content/definitions/inputBindings.ts';
import type { InputAction } from '#content/definitions/inputProfile.ts';
import type { CleanUp } from '#core/disposal.ts';
import { cloneData } from '#core/plainData.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import { BUILTIN_CAMERAS } from './builtinCameras.ts';
import { HUMANOID_MOVEMENT, NOCLIP_MOVEMENT } from './builtinMovement.ts';
import { type ControlDefinitions, type ControlKind, controlDefinition } from './controlChecks.ts';
import { deriveControl } from './deriveControl.ts';
import { type ModeControls, validateMode } from './modeControls.ts';

interface Row<Kind extends ControlKind> {
  readonly owner: string;
  readonly def: ControlDefinitions[Kind];
}
type Tables = { readonly [Kind in ControlKind]: Map<string, Row<Kind>> };

/** What others are told about a definition. */
export interface ControlDescription {
  readonly id: string;
  readonly kind: ControlKind;
  readonly owner: string;
  readonly apiVersion: 1;
  readonly label: string;
  /** Of input profiles. */
  readonly ui?: boolean;
  readonly actions?: Record<string, InputAction>;
}

/** How people are steered and seen in one world: what the program brings, then what packages and modes add. */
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

  /** Defines a changed copy of a definition, whoever that is from; answers the new id. */
  derive(kind: ControlKind, id: string, baseId: string, changes: unknown, owner: string): string {
    this.define(kind, id, deriveControl(kind, this.get(kind, baseId), changes), owner);
    return id;
  }

  get<Kind extends ControlKind>(kind: Kind, id: string): ControlDefinitions[Kind] {
    const row = this.#table(kind)?.get(id);
    if (!row) throw new Error(`Unknown ${kind} controller: ${id}`);
    // Nobody could drive with it. The vehicles and modes that don't ask for it never notice.
    if (kind === 'vehicles' && 'input' in row.def && row.def.input) this.get('inputs', row.def.input);
    return row.def as ControlDefinitions[Kind];
  }

  /** Throws the first thing that a mode asks for and this world doesn't have. */
  validateMode(mode: ModeControls): void {
    validateMode(this, mode);
  }

  describe(kind: ControlKind, id: string): ControlDescription {
    const row = this.#table(kind)?.get(id);
    if (!row) throw new Error('Unknown control definition');
    const { owner, def } = row;
    return Object.freeze({
      ...{ id, kind, owner, apiVersion: 1 as const, label: def.label ?? id },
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
