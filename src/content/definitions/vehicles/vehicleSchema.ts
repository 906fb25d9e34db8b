// The shape of a normalised vehicle definition. Metres and radians in the vehicle's frame: +Z forward, +Y up.
import type { BoatPhysics, BoatType } from '#content/stock/boats.ts';
import type {
  HeliType,
  HitBox,
  JetType,
  Suspension,
  TankPhysics,
  TankType,
  VehicleSeat,
  VehicleType,
} from '#content/stock/vehicleTypes.ts';
import type { ShellWeapon, VehicleGun } from '#content/stock/vehicleWeapons.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { ObjectModelDefinition } from '../objects/objectModels.ts';

export const VEHICLE_KINDS_SUPPORTED = Object.freeze([
  'car',
  'tank',
  'heli',
  'jet',
  'plane',
  'boat',
] as const);
export type VehicleKind = (typeof VEHICLE_KINDS_SUPPORTED)[number];

/** A moving part: model objects that rotate together. */
export interface RigPart {
  /** Object names, as the model file spells them. */
  readonly nodes: readonly string[];
  /** "root" or a part id; defaults to "root". */
  readonly parent: string;
  /** The point that it turns about, in the vehicle's frame, whatever the parent; defaults to [0, 0, 0]. */
  readonly pivot: Vector3Tuple;
  /** The axis that it turns about; defaults to [1, 0, 0], but [0, 1, 0] for "turret" and [0, 0, 1] for "propeller". */
  readonly axis: Vector3Tuple;
}

/** A seat's eye point or a weapon's muzzle. */
export interface RigAnchor {
  /** "root" or a part id; defaults to "root". */
  readonly part: string;
  /** In that part's frame; defaults to [0, 0, 0]. */
  readonly position: Vector3Tuple;
}

export interface RigDefinition {
  readonly parts: Readonly<Record<string, RigPart>>;
  readonly anchors: Readonly<Record<string, RigAnchor>>;
}

export interface WheelDefinition {
  /** The centre, in the vehicle's frame. */
  readonly position: Vector3Tuple;
  /** Metres. */
  readonly radius: number;
  /** Turns with the steering; defaults to false. */
  readonly steering: boolean;
  /** Moved by the engine; defaults to true. */
  readonly driven: boolean;
  /** Defaults to true. */
  readonly braked: boolean;
  /** The id of the rig part that shows the wheel. */
  readonly visualPart: string;
}

export interface SeatDefinition extends VehicleSeat {
  /** `response` and `rotationResponse` are the chase camera's smoothing rates, per second; cars only. */
  readonly camera: VehicleSeat['camera'] & { readonly response?: number; readonly rotationResponse?: number };
}

/** A package's weapon. Unlike a stock shell, it need not explode. */
export type MountedWeapon = VehicleGun | (Omit<ShellWeapon, 'splash'> & Partial<Pick<ShellWeapon, 'splash'>>);

/** What normalisation adds to the stock row of any kind. */
export interface DefinitionExtras {
  readonly apiVersion: 1;
  readonly name: string;
  /** m/s. */
  readonly reverseSpeed: number;
  /** rad/s. */
  readonly turnRate: number;
  /** The id of its own vehicle controller, in place of its kind's. */
  readonly controller?: string;
  readonly model?: ObjectModelDefinition;
  readonly rig: RigDefinition;
  /** The definition's own weapons; they shadow stock weapons of the same id. */
  readonly weapons: Readonly<Record<string, MountedWeapon>>;
  /** Rig parts that it can't do without. */
  readonly requiredParts: readonly string[];
  readonly access: {
    /** Only the team that the vehicle was created for may get in; defaults to false. */
    readonly teamOnly: boolean;
  };
  /** When occupants may get out. */
  readonly exit: {
    /** m/s; defaults to 4. */
    readonly maxSpeed: number;
    /** Metres above the ground, except for cars and tanks that have stood still for 2 s; defaults to 3. */
    readonly maxAltitude: number;
  };
  readonly destruction: {
    /** Defaults to true. */
    readonly explosion: boolean;
    /** Defaults to true. */
    readonly killOccupants: boolean;
  };
}

type Normalised<Row extends VehicleType, Kind, Physics = Row['physics']> = DefinitionExtras &
  Omit<Row, 'kind' | 'physics' | 'seats'> & {
    readonly kind: Kind;
    readonly physics: Physics & { readonly wheels?: readonly WheelDefinition[] };
    readonly seats: readonly SeatDefinition[];
  };

interface CarPhysics extends Omit<TankPhysics, 'suspension'> {
  readonly suspension: Required<Omit<Suspension, 'halfTrack' | 'stations' | 'connectionY' | 'radius'>>;
  /** Radians at full lock. */
  readonly steeringAngle: number;
  readonly wheels: readonly WheelDefinition[];
  /** How fast the wheels turn in, per second; defaults to 2.5. */
  readonly steeringResponse?: number;
  /** How fast they turn back, per second; defaults to 4. */
  readonly centeringResponse?: number;
  /** How fast the throttle follows the key, per second; defaults to 3. */
  readonly throttleResponse?: number;
  /** The fraction of the steering angle that is left at top speed; defaults to 0.35. */
  readonly speedSteering?: number;
  /** m/s against the request above which the car brakes instead of reversing; defaults to 0.7. */
  readonly reverseThreshold?: number;
  /** m/s²; defaults to 12. */
  readonly brakeDeceleration?: number;
  /** m/s² without throttle; defaults to 1. */
  readonly rollingDeceleration?: number;
  /** Fraction of the speed lost per second; defaults to 0.015. */
  readonly drag?: number;
  /** Strength of an assist that keeps the car upright; defaults to 0. */
  readonly alignAssist?: number;
  /** Damping of that assist; defaults to 3. */
  readonly alignDamping?: number;
}

export type CarDefinition = Normalised<TankType, 'car', CarPhysics>;
export type TankDefinition = Normalised<TankType, 'tank'>;
export type HeliDefinition = Normalised<HeliType, 'heli'>;
export type JetDefinition = Normalised<JetType, 'jet' | 'plane'>;

export interface BoatDefinition extends DefinitionExtras, Omit<BoatType, 'model'> {
  readonly kind: 'boat';
  readonly physics: BoatPhysics & { readonly wheels?: readonly WheelDefinition[] };
  /** Metres: centre, width, height and length. Not validated. */
  readonly hitBoxes?: readonly HitBox[];
}

export type VehicleDefinition =
  CarDefinition | TankDefinition | HeliDefinition | JetDefinition | BoatDefinition;

/** A stock row as the registry returns it. It isn't normalised, so it has none of the `DefinitionExtras`. */
export type StockDefinition = VehicleType | (BoatType & Pick<BoatDefinition, 'kind' | 'hitBoxes'>);

/** What a vehicle or boat is built from: a normalised definition, or a stock row without the extras. */
type Spec<Definition> = Omit<Definition, keyof DefinitionExtras> & Partial<DefinitionExtras>;
type Named = Pick<DefinitionExtras, 'name'>;
type Driven = Pick<DefinitionExtras, 'reverseSpeed' | 'turnRate'>;

export type CarSpec = Spec<CarDefinition> & Named & Driven;
export type TankSpec = Spec<TankDefinition> & Named & Driven;
export type HeliSpec = Spec<HeliDefinition> & Named;
export type JetSpec = Spec<JetDefinition> & Named;
export type VehicleSpec = CarSpec | TankSpec | HeliSpec | JetSpec;
export type BoatSpec = Omit<Spec<BoatDefinition>, 'model'> &
  Driven & { readonly model?: BoatType['model'] | ObjectModelDefinition };
