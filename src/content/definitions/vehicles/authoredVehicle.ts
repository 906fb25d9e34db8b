// Vehicles as packages write them. What they leave out comes from the stock vehicle of their kind.
import type { BoatSeat } from '#content/stock/boats.ts';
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

export interface AuthoredWheel extends Optional<WheelDefinition, 'steering' | 'driven' | 'braked'> {}
export interface AuthoredRigPart extends Optional<RigPart, 'parent' | 'pivot' | 'axis'> {}
export interface AuthoredRigAnchor extends Partial<RigAnchor> {}
export interface AuthoredBoatSeat extends Optional<BoatSeat, 'eye' | 'helm'> {}

export interface AuthoredVehicleGun extends Optional<VehicleGun, 'spread' | 'name' | 'sound' | 'volume'> {
  /** Rounds, 1 to 100000. */
  readonly magazine: number;
}

export interface AuthoredShellWeapon extends Optional<ShellWeapon, 'splash' | 'name' | 'sound' | 'volume'> {
  /** Rounds, 1 to 100000. */
  readonly magazine: number;
  /** Damage to a vehicle that it hits. */
  readonly direct: number;
}

export interface AuthoredSeat extends Partial<Omit<SeatDefinition, 'camera'>> {
  /** The chase camera. */
  readonly camera?: {
    /** Metres along the look direction; defaults to 6. */
    readonly dist?: number;
    /** Metres above the vehicle; defaults to 2. */
    readonly height?: number;
    /** Cars only: how fast it follows, per second. */
    readonly response?: number;
    /** Cars only: how fast it turns along, per second. */
    readonly rotationResponse?: number;
  };
}

export interface AuthoredRig {
  /** The model's moving parts, by id. */
  readonly parts?: Readonly<Record<string, AuthoredRigPart>>;
  /** By id: "seat0" is the first seat's eye, and a weapon's `from` names its muzzle. */
  readonly anchors?: Readonly<Record<string, AuthoredRigAnchor>>;
}

/** The blocks inside may be given in part. */
type Parts<Record> = {
  readonly [Field in keyof Record]?: Record[Field] extends object | undefined
    ? Partial<Record[Field]>
    : Record[Field];
};
type AuthoredPhysics<Physics> = Parts<Omit<Physics, 'wheels'>> & {
  /** 2 to 24 wheels. */
  readonly wheels?: readonly AuthoredWheel[];
};

/** What all kinds have. */
export interface VehicleFields {
  /** Defaults to the kind. */
  readonly name?: string;
  /** What it looks like. */
  readonly model: AuthoredObjectModel;
  /** The model's moving parts, and the points that seats and weapons use. */
  readonly rig?: AuthoredRig;
  /** Its own weapons by id; the seats name them. */
  readonly weapons?: Readonly<Record<string, AuthoredVehicleGun | AuthoredShellWeapon>>;
  /** When occupants may get out. Jets, planes and those who step off a boat ignore it. */
  readonly exit?: Partial<DefinitionExtras['exit']>;
  /** Who may get in. Boats ignore it. */
  readonly access?: Partial<DefinitionExtras['access']>;
  /** What happens when it is destroyed. Boats ignore it. */
  readonly destruction?: Partial<DefinitionExtras['destruction']>;
}

type OtherFields<Definition> = Partial<Omit<Definition, 'kind' | 'physics' | 'seats' | keyof VehicleFields>>;

export interface AuthoredCar extends VehicleFields, OtherFields<CarDefinition> {
  readonly kind: 'car';
  /** A car needs `wheels`. */
  readonly physics: AuthoredPhysics<CarDefinition['physics']>;
  /** The first one is the driver's. */
  readonly seats?: readonly AuthoredSeat[];
}

export interface AuthoredTank extends VehicleFields, OtherFields<TankDefinition> {
  readonly kind: 'tank';
  readonly physics?: AuthoredPhysics<TankDefinition['physics']>;
  /** The first one is the driver's. */
  readonly seats?: readonly AuthoredSeat[];
}

export interface AuthoredHeli extends VehicleFields, OtherFields<HeliDefinition> {
  readonly kind: 'heli';
  readonly physics?: AuthoredPhysics<HeliDefinition['physics']>;
  /** The first one is the driver's. */
  readonly seats?: readonly AuthoredSeat[];
}

export interface AuthoredJet extends VehicleFields, OtherFields<JetDefinition> {
  readonly kind: 'jet' | 'plane';
  readonly physics?: AuthoredPhysics<JetDefinition['physics']>;
  /** The first one is the driver's. */
  readonly seats?: readonly AuthoredSeat[];
}

export interface AuthoredBoat extends VehicleFields, OtherFields<BoatDefinition> {
  readonly kind: 'boat';
  readonly physics?: AuthoredPhysics<BoatDefinition['physics']>;
  /** The one with the `helm` steers. */
  readonly seats?: readonly AuthoredBoatSeat[];
}

export type AuthoredVehicle = AuthoredCar | AuthoredTank | AuthoredHeli | AuthoredJet | AuthoredBoat;
