// The data part of vehicle controller definitions. The callback context belongs to the vehicle system.

export const CHASSIS_KINDS = ['car', 'tank', 'heli', 'jet', 'plane', 'boat'] as const;
export type ChassisKind = (typeof CHASSIS_KINDS)[number];

/** A key hint shown to the driver. */
export interface VehicleHint {
  readonly keys: string;
  readonly label: string;
}

export interface VehicleController {
  readonly apiVersion: 1;
  readonly label?: string;
  /** The supported chassis kinds; defaults to all. */
  readonly kinds?: readonly ChassisKind[];
  /** The driver's input profile; defaults to "vehicle". */
  readonly input?: string;
  readonly hints?: readonly VehicleHint[];
  /** Shown first while the vehicle is on the ground. */
  readonly groundedHint?: VehicleHint;
  step(context: never): unknown;
  look?(context: never, pointer: never): unknown;
  create?(): unknown;
  activate?(context: never): unknown;
  dispose?(context: never): unknown;
}
