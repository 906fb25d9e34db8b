// A vehicle definition as the workshop edits it. A saved draft may lack any part of it.
import { newVehicle } from '#content/projects/vehicles/newVehicle.ts';
import { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
import type { VehicleEntry } from '#content/projects/vehicles/vehicleProject.ts';
import type { HitBox } from '#content/stock/vehicleTypes.ts';
import type { Bounds } from '#core/bounds.ts';
import { isRecord } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { Box3 } from '#scene/three.ts';
import { hitBoxExtent } from '#simulation/vehicles/base/hitBoxes.ts';
import { tupleOf } from '#studio/shared/project/draftValues.ts';

export interface DraftPart {
  nodes?: string[];
  pivot?: Vector3Tuple;
  axis?: Vector3Tuple;
  parent?: string;
}

interface DraftAnchor {
  part?: string;
  position?: Vector3Tuple;
}

interface DraftSeat {
  name?: string;
  role?: string;
  weapons?: string[];
  camera?: { dist?: number; height?: number };
  /** Boats only. */
  pos?: Vector3Tuple;
  standSpot?: Vector3Tuple;
  eye?: number;
  helm?: boolean;
}

interface DraftWheel {
  visualPart?: string;
  position?: Vector3Tuple;
  radius?: number;
}

export type NumberKey = 'mass' | 'maxSpeed' | 'accel' | 'turnRate' | 'health' | 'hp' | 'bulletMult';

export interface VehicleDraft extends Partial<Record<NumberKey, number>> {
  kind?: string;
  name?: string;
  controller?: string;
  /** Metres from the vehicle's origin within which people board it and beyond which they get out. */
  radius?: number;
  model?: { scale?: number; rotation?: Vector3Tuple; offset?: Vector3Tuple };
  rig?: { parts?: Record<string, DraftPart>; anchors?: Record<string, DraftAnchor> };
  seats?: DraftSeat[];
  hitBoxes?: HitBox[];
  physics?: { wheels?: DraftWheel[] };
  weapons?: Record<string, { name?: string }>;
  /** Boats only: the walkable area and its height. */
  deck?: Partial<Bounds>;
  deckY?: number;
}

export const ORIGIN: Vector3Tuple = [0, 0, 0];

export const draftOf = ({ definition }: VehicleEntry): VehicleDraft =>
  isRecord(definition) ? definition : {};

/** What a vehicle was made from; empty if that preset is unknown. */
export const presetOf = ({ preset }: VehicleEntry): VehicleDraft =>
  VEHICLE_PRESETS.some(({ id }) => id === preset) ? draftOf(newVehicle(preset)) : {};

const recordsOf = <Row>(table: Record<string, Row> | undefined): Map<string, Row> =>
  new Map(Object.entries(isRecord(table) ? table : {}).filter(([, row]) => isRecord(row)));
const listOf = <Row>(list: Row[] | undefined): Row[] =>
  Array.isArray(list) && list.every(isRecord) ? list : [];

export const partsOf = (draft: VehicleDraft) => recordsOf(draft.rig?.parts);
export const anchorsOf = (draft: VehicleDraft) => recordsOf(draft.rig?.anchors);
export const weaponsOf = (draft: VehicleDraft) => recordsOf(draft.weapons);
export const seatsOf = (draft: VehicleDraft) => listOf(draft.seats);
export const boxesOf = (draft: VehicleDraft) => listOf(draft.hitBoxes);
/** The box around all collision boxes. */
export const hullOf = (draft: VehicleDraft): Box3 => hitBoxExtent(boxesOf(draft));
export const wheelsOf = (draft: VehicleDraft) => listOf(draft.physics?.wheels);

/** The anchors that are no seats. */
export const mountsOf = (draft: VehicleDraft) =>
  new Map([...anchorsOf(draft)].filter(([id]) => !/^seat\d+$/.test(id)));

export const namesOf = (value: unknown): string[] => (Array.isArray(value) ? value.map(String) : []);

/** The origin of an anchor's position: the pivot of the part that carries it. */
export const anchorOrigin = (draft: VehicleDraft, { part = 'root' }: DraftAnchor): Vector3Tuple =>
  part === 'root' ? ORIGIN : tupleOf(partsOf(draft).get(part)?.pivot);
