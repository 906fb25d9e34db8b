// The status values that controllers report, and the snapshot in which they come back.
import { isWithin } from '#core/checks.ts';
import { isBounded } from '../../controls/boundedValues.ts';
import type { VehicleReport, VehicleSnapshot, VehicleStatus } from '../../controls/vehicleController.ts';
import type { VehicleEntry } from './vehicleEntry.ts';

const MAX_TEXT_LENGTH = 160;

const isUnit = (value: unknown): boolean => isWithin(value, 0, 1);
const isFlag = (value: unknown): boolean => typeof value === 'boolean';

const STATUS = new Map<string, (value: unknown) => boolean>(
  Object.entries({
    speedF: isBounded,
    steering: isBounded,
    rotorSpin: isUnit,
    throttle: isUnit,
    grounded: isFlag,
    airspeed: isBounded,
    angleOfAttack: isBounded,
    stalled: isFlag,
    warning: (value: unknown) => typeof value === 'string' && value.length <= MAX_TEXT_LENGTH,
    gearVisible: isFlag,
  } satisfies Record<keyof VehicleReport, unknown>),
);

/** Returns a validated copy. */
export function checkedReport(values: VehicleReport): VehicleReport {
  const report = { ...values };
  for (const key in report) {
    const isValid = STATUS.get(key);
    if (!isValid) throw new Error(`Unknown vehicle status: ${key}`);
    if (!isValid(report[key as keyof VehicleReport])) throw new Error(`Invalid vehicle status: ${key}`);
  }
  return report;
}

/** Applies the valid values of what a controller reports, or a server. */
export function applyReport({ entity }: Pick<VehicleEntry, 'entity'>, report: object): void {
  const { gear } = entity.parts;
  for (const [key, isValid] of STATUS) {
    const value: unknown = report[key as never];
    if (!isValid(value)) continue;
    if (key !== 'gearVisible') (entity as unknown as Record<string, unknown>)[key] = value;
    else if (gear) gear.visible = value === true;
  }
}

export function vehicleSnapshot({ entity }: VehicleEntry): VehicleSnapshot {
  const { kind, typeId, pos, heading } = entity;
  const sinking = entity.kind === 'boat' && entity.sinking;
  const snapshot: VehicleSnapshot = { kind, typeId, position: [pos.x, pos.y, pos.z], heading, sinking };
  for (const key of STATUS.keys()) {
    const value = (entity as VehicleStatus)[key as keyof VehicleStatus];
    if (value !== undefined) (snapshot as unknown as Record<string, unknown>)[key] = value;
  }
  return snapshot;
}
