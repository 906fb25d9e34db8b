// The form in which control laws of vehicles are defined, as far as it is data. What a law sees and does comes with
// the vehicles.

export const CHASSIS_KINDS = ['car', 'tank', 'heli', 'jet', 'plane', 'boat'] as const;
export type ChassisKind = (typeof CHASSIS_KINDS)[number];

/** Shown to the driver. */
export interface VehicleHint {
  readonly keys: string;
  readonly label: string;
}

export interface VehicleController {
  readonly apiVersion: 1;
  readonly label?: string;
  /** What it can drive; everything when absent. */
  readonly kinds?: readonly ChassisKind[];
  /** The input profile of the driver; "vehicle" when absent. */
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
