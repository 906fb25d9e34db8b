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
  /** "root" or a part id. */
  readonly parent: string;
  /** In the vehicle's frame, whatever the parent. */
  readonly pivot: Vector3Tuple;
  readonly axis: Vector3Tuple;
}

/** A seat's eye point or a weapon's muzzle. */
export interface RigAnchor {
  /** "root" or a part id. */
  readonly part: string;
  /** In that part's frame. */
  readonly position: Vector3Tuple;
}

export interface RigDefinition {
  readonly parts: Readonly<Record<string, RigPart>>;
  readonly anchors: Readonly<Record<string, RigAnchor>>;
}

export interface WheelDefinition {
  readonly position: Vector3Tuple;
  readonly radius: number;
  readonly steering: boolean;
  readonly driven: boolean;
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
  readonly reverseSpeed: number;
  readonly turnRate: number;
  /** The id of its own vehicle controller, in place of its kind's. */
  readonly controller?: string;
  readonly model?: ObjectModelDefinition;
  readonly rig: RigDefinition;
  /** The definition's own weapons; they shadow stock weapons of the same id. */
  readonly weapons: Readonly<Record<string, MountedWeapon>>;
  readonly requiredParts: readonly string[];
  readonly access: { readonly teamOnly: boolean };
  /** The highest speed (m/s) and height above ground (m) at which occupants may get out. */
  readonly exit: { readonly maxSpeed: number; readonly maxAltitude: number };
  readonly destruction: { readonly explosion: boolean; readonly killOccupants: boolean };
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
  /** Per second: steering towards a larger request and a smaller one, and the throttle. */
  readonly steeringResponse?: number;
  readonly centeringResponse?: number;
  readonly throttleResponse?: number;
  /** The fraction of the steering angle that is left at top speed. */
  readonly speedSteering?: number;
  /** m/s against the request above which the car brakes instead of reversing. */
  readonly reverseThreshold?: number;
  /** m/s². */
  readonly brakeDeceleration?: number;
  readonly rollingDeceleration?: number;
  /** Per second. */
  readonly drag?: number;
  /** The strength and damping of an assist that keeps the car upright; off by default. */
  readonly alignAssist?: number;
  readonly alignDamping?: number;
}

export type CarDefinition = Normalised<TankType, 'car', CarPhysics>;
export type TankDefinition = Normalised<TankType, 'tank'>;
export type HeliDefinition = Normalised<HeliType, 'heli'>;
export type JetDefinition = Normalised<JetType, 'jet' | 'plane'>;

export interface BoatDefinition extends DefinitionExtras, Omit<BoatType, 'model'> {
  readonly kind: 'boat';
  readonly physics: BoatPhysics & { readonly wheels?: readonly WheelDefinition[] };
  /** Not validated. */
  readonly hitBoxes?: readonly HitBox[];
}

export type VehicleDefinition =
  CarDefinition | TankDefinition | HeliDefinition | JetDefinition | BoatDefinition;

/** A stock row as the registry returns it. It isn't normalised, so it has none of the `DefinitionExtras`. */
export type StockDefinition = VehicleType | (BoatType & { readonly kind: 'boat' });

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
