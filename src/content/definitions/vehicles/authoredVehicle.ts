// Vehicles as packages write them. What they leave out comes from the stock vehicle of their kind.
import type { BoatSeat } from '#content/stock/boats.ts';
import type { HitBox } from '#content/stock/vehicleTypes.ts';
import type { ShellWeapon, VehicleGun } from '#content/stock/vehicleWeapons.ts';
import type { Optional } from '#core/optional.ts';
import type { AuthoredObjectModel } from '../objects/objectModels.ts';
import type {
  BoatDefinition,
  CarDefinition,
  DefinitionExtras,
  HeliDefinition,
  JetDefinition,
  RigAnchor,
  RigPart,
  SeatDefinition,
  TankDefinition,
  WheelDefinition,
} from './vehicleSchema.ts';

export type AuthoredWheel = Optional<WheelDefinition, 'steering' | 'driven' | 'braked'>;
export type AuthoredRigPart = Optional<RigPart, 'parent' | 'pivot' | 'axis'>;
export type AuthoredSeat = Partial<Omit<SeatDefinition, 'camera'>> & {
  /** The chase camera: metres along the look and above the vehicle; the rates are per second, and for cars only. */
  readonly camera?: Partial<SeatDefinition['camera']>;
};
export type AuthoredBoatSeat = Optional<BoatSeat, 'eye' | 'helm'>;
export type AuthoredVehicleGun = Optional<VehicleGun, 'spread' | 'name' | 'sound' | 'volume'>;
export type AuthoredShellWeapon = Optional<ShellWeapon, 'splash' | 'name' | 'sound' | 'volume'>;

export interface AuthoredRig {
  /** By part id. */
  readonly parts?: Readonly<Record<string, AuthoredRigPart>>;
  /** By anchor id: "seat0" is the first seat's eye, and a weapon's `from` names its muzzle. */
  readonly anchors?: Readonly<Record<string, Partial<RigAnchor>>>;
}

/** Blocks of the stock physics may be given in part. */
type AuthoredPhysics<Physics> = {
  readonly [Field in Exclude<keyof Physics, 'wheels'>]?: Physics[Field] extends readonly unknown[]
    ? Physics[Field]
    : Physics[Field] extends object | undefined
      ? Partial<Physics[Field]>
      : Physics[Field];
};

/** The fields of all kinds. */
interface CommonFields<Seat> {
  /** Defaults to the kind. */
  readonly name?: string;
  /** Its own model; without one it looks like the stock vehicle. */
  readonly model?: AuthoredObjectModel;
  /** The model's moving parts, and the points that seats and weapons use. */
  readonly rig?: AuthoredRig;
  readonly seats?: readonly Seat[];
  /** Its own weapons by id, which its seats name. */
  readonly weapons?: Readonly<Record<string, AuthoredVehicleGun | AuthoredShellWeapon>>;
  readonly hitBoxes?: readonly HitBox[];
  /** The lowest and highest values at which occupants may get out. */
  readonly exit?: Partial<DefinitionExtras['exit']>;
  readonly access?: Partial<DefinitionExtras['access']>;
  readonly destruction?: Partial<DefinitionExtras['destruction']>;
}

interface Wheels {
  /** 2 to 24 wheels. */
  readonly wheels?: readonly AuthoredWheel[];
}

type Authored<
  Definition extends { readonly kind: string; readonly physics: object },
  Seat,
> = CommonFields<Seat> &
  Pick<Definition, 'kind'> &
  Partial<Omit<Definition, 'kind' | 'physics' | keyof CommonFields<Seat>>>;

export type AuthoredCar = Authored<CarDefinition, AuthoredSeat> & {
  readonly physics: AuthoredPhysics<CarDefinition['physics']> & Required<Wheels>;
};
export type AuthoredTank = Authored<TankDefinition, AuthoredSeat> & {
  readonly physics?: AuthoredPhysics<TankDefinition['physics']> & Wheels;
};
export type AuthoredHeli = Authored<HeliDefinition, AuthoredSeat> & {
  readonly physics?: AuthoredPhysics<HeliDefinition['physics']> & Wheels;
};
export type AuthoredJet = Authored<JetDefinition, AuthoredSeat> & {
  readonly physics?: AuthoredPhysics<JetDefinition['physics']> & Wheels;
};
export type AuthoredBoat = Authored<BoatDefinition, AuthoredBoatSeat> & {
  readonly physics?: AuthoredPhysics<BoatDefinition['physics']> & Wheels;
};

export type AuthoredVehicle = AuthoredCar | AuthoredTank | AuthoredHeli | AuthoredJet | AuthoredBoat;
