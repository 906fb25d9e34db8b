import type { StockVehicleKind } from './vehicleTypes.ts';

/** The parent part ("root" is the vehicle itself) and the offset from it, in metres. */
export type RigFrame<Parent extends string = string> = readonly [
  parent: Parent,
  x: number,
  y: number,
  z: number,
];

export interface VehicleRig {
  /** Moving parts, parents before children. */
  readonly parts: Readonly<Record<string, RigFrame>>;
  /** Muzzle and seat camera points. */
  readonly anchors: Readonly<Record<string, RigFrame>>;
}

/** Type-checks that every parent is a part of the rig. */
const rig = <Part extends string>(
  parts: Readonly<Record<Part, RigFrame<NoInfer<Part> | 'root'>>>,
  anchors: Readonly<Record<string, RigFrame<NoInfer<Part> | 'root'>>>,
): VehicleRig => ({ parts, anchors });

/** The transform hierarchies of the stock vehicles, shared by rendered and headless hosts. */
export const VEHICLE_RIGS: Readonly<Record<StockVehicleKind, VehicleRig>> = {
  tank: rig(
    {
      turret: ['root', 0, 1.45, -0.3],
      barrel: ['turret', 0, 0.45, 1.75],
      mg: ['turret', 0.6, 0.95, 0.3],
    },
    {
      barrel: ['barrel', 0, 0, 4.5],
      mg: ['mg', 0, 0.14, 1],
      seat0: ['turret', 0, 1.2, -0.4],
      seat1: ['mg', 0, 0.6, -0.3],
    },
  ),
  heli: rig(
    {
      rotor: ['root', 0, 3.15, 0.2],
      tailRotor: ['root', 0.3, 2.9, -7],
      chin: ['root', 0, 0.95, 3.4],
    },
    {
      chin: ['chin', 0, -0.05, 1.1],
      podL: ['root', -1.55, 1.3, 0.8],
      podR: ['root', 1.55, 1.3, 0.8],
      seat0: ['root', 0, 2.4, 0.6],
      seat1: ['root', 0, 2.1, 2],
    },
  ),
  jet: rig(
    {
      air: ['root', 0, 0, 0],
      gear: ['air', 0, 0, 0],
    },
    {
      gunL: ['air', -0.9, 1.3, 3.5],
      gunR: ['air', 0.9, 1.3, 3.5],
      belly: ['air', 0, 0.5, -0.5],
      seat0: ['air', 0, 2.3, 2.4],
    },
  ),
};
