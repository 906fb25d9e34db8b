/** Metres in the vehicle's local space (+Z forward, +Y up): the centre, and the full width, height and length. */
export interface HitBox {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly w: number;
  readonly h: number;
  readonly l: number;
}

/** The seat roles for which NPCs have a behaviour. In a seat with any other role they sit idle. */
export type CrewRole = 'driver' | 'tankDriver' | 'tankGunner' | 'heliPilot' | 'heliGunner' | 'jetPilot';

export interface VehicleSeat {
  /** Selects the NPC behaviour for this seat. */
  readonly role: string;
  readonly name: string;
  /** Chase camera distance along the look direction and height above the vehicle, in metres. */
  readonly camera: { readonly dist: number; readonly height: number };
  /** What the occupant fires. */
  readonly weapons: readonly string[];
}

/** Each station has one wheel on either side. */
export interface Suspension {
  /** Metres from the centre line to the wheels. */
  readonly halfTrack: number;
  /** Metres along the vehicle. */
  readonly stations: readonly number[];
  /** Height of the suspension attachment points, in metres. */
  readonly connectionY: number;
  /** Metres. */
  readonly radius: number;
  /** Metres; defaults to 0.35. */
  readonly restLength?: number;
  /** Spring strength; defaults to 35. */
  readonly stiffness?: number;
  /** Damping while compressing; defaults to 5. */
  readonly compression?: number;
  /** Damping while extending; defaults to 6. */
  readonly relaxation?: number;
  /** Maximum suspension travel in metres; defaults to 0.25. */
  readonly travel?: number;
  /** Tyre friction; defaults to 3. */
  readonly grip?: number;
  /** Multiplier of the sideways tyre friction; defaults to 1. */
  readonly sideGrip?: number;
}

interface CrashRules {
  /** A velocity change above this, in m/s within one physics step, is a crash. */
  readonly crashThreshold: number;
  /** Damage per m/s above the threshold. */
  readonly crashDamage: number;
}

export interface TankPhysics extends CrashRules {
  readonly suspension: Suspension;
  /** Gain toward a track's target speed, per second. */
  readonly driveGain: number;
  /** Gain toward the requested turn rate, per second. */
  readonly turnAssist: number;
  /** Brake force per wheel while there is neither throttle nor steering. */
  readonly brake: number;
  /** Minimum speed in m/s at which a driven tank runs characters over. */
  readonly runOverSpeed: number;
  /** Hit points. */
  readonly runOverDamage: number;
}

/** PD controller gains toward the target attitude. */
interface AttitudeAssist {
  /** How hard it turns toward the target attitude. */
  readonly strength: number;
  /** How much it resists turning. */
  readonly damping: number;
}

interface HeliPhysics extends CrashRules {
  readonly rotor: {
    /** Radians. */
    readonly maxTilt: number;
    /** Radians of tilt per m/s of speed error. */
    readonly cyclicGain: number;
    /** Gain on the vertical speed error, per second. */
    readonly verticalGain: number;
    /** Maximum lift, as a multiple of the weight. */
    readonly maxCollective: number;
    /** Per second, with a pilot. */
    readonly spoolUp: number;
    /** Per second, without one. */
    readonly spoolDown: number;
  };
  readonly assist: AttitudeAssist;
  /** Per second. */
  readonly drag: number;
}

interface JetPhysics extends CrashRules {
  readonly suspension: Suspension;
  readonly assist: AttitudeAssist & {
    /** Maximum pitch up or down, in radians. */
    readonly pitchLimit: number;
    /** Radians held by the up and down keys. */
    readonly keyboardPitch: number;
    /** Turn rate per radian of heading error, per second. */
    readonly turnResponse: number;
    /** Radians. */
    readonly maxBank: number;
    /** Rate at which slip is cancelled, per second. */
    readonly flightResponse: number;
    /** Maximum acceleration of that correction, in g. */
    readonly maxCorrectionG: number;
    /** Height above ground at which take-off ends, in metres. */
    readonly climbOutHeight: number;
  };
  readonly aero: {
    /** kg/m³ */
    readonly density: number;
    /** m² */
    readonly wingArea: number;
    /** Lift coefficient per radian of angle of attack. */
    readonly liftSlope: number;
    /** Lift coefficient at zero angle of attack. */
    readonly trimLift: number;
    /** The largest lift coefficient. */
    readonly maxLift: number;
    /** Radians. */
    readonly stallAngle: number;
    /** Parasitic drag coefficient. */
    readonly baseDrag: number;
    /** Drag coefficient of the lift, times its square. */
    readonly inducedDrag: number;
    /** Drag coefficient of sideslip. */
    readonly sideDrag: number;
    /** Newtons at full throttle. */
    readonly thrust: number;
    /** m/s at which the controls have their full effect. */
    readonly controlSpeed: number;
  };
}

interface VehicleBase {
  readonly name: string;
  /** Hit points. */
  readonly health: number;
  /** Bullet damage multiplier; defaults to 1. */
  readonly bulletMult?: number;
  /** Kilograms. */
  readonly mass: number;
  /** m/s. */
  readonly maxSpeed: number;
  /** m/s². */
  readonly accel: number;
  /** Collision radius against vehicles and buildings, in metres. */
  readonly radius: number;
  /** Metres: centre, width, height and length. People walk around the first one, seen from above. */
  readonly hitBoxes: readonly HitBox[];
  /** The first one is the driver's. */
  readonly seats: readonly VehicleSeat[];
  /** For game modes: the kind of map location where it spawns. */
  readonly spawnAt?: string;
  /** For game modes: spacing in metres when spawned in a row. */
  readonly spawnLine?: number;
}

export interface TankType extends VehicleBase {
  readonly kind: 'tank';
  readonly physics: TankPhysics;
  /** m/s. */
  readonly reverseSpeed: number;
  /** rad/s. */
  readonly turnRate: number;
  /** rad/s. */
  readonly turretRate: number;
}

export interface HeliType extends VehicleBase {
  readonly kind: 'heli';
  readonly physics: HeliPhysics;
  /** m/s, up and down. */
  readonly climbRate: number;
  /** rad/s. */
  readonly yawRate: number;
  /** Metres. */
  readonly ceiling: number;
}

export interface JetType extends VehicleBase {
  readonly kind: 'jet';
  readonly physics: JetPhysics;
  /** rad/s. */
  readonly yawRate: number;
  /** Metres. */
  readonly ceiling: number;
  /** m/s. */
  readonly takeoffSpeed: number;
  /** m/s, without throttle. */
  readonly minSpeed: number;
  /** rad/s, without a physics engine. */
  readonly pitchRate: number;
  /** Metres from the map's centre at which it is turned back. */
  readonly airspace: number;
}

export type VehicleType = TankType | HeliType | JetType;
export type StockVehicleKind = VehicleType['kind'];
