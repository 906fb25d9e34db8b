/** Metres in the vehicle's own frame (+Z forward, +Y up): the centre, and the full width, height and length. */
export interface HitBox {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly w: number;
  readonly h: number;
  readonly l: number;
}

export interface VehicleSeat {
  /** How people of the game behave here. */
  readonly role: string;
  readonly name: string;
  /** Metres: so far back along the look, and above the vehicle, the camera follows. */
  readonly camera: { readonly dist: number; readonly height: number };
  /** What the occupant fires. */
  readonly weapons: readonly string[];
}

/** One wheel to each side at every station. */
export interface Suspension {
  /** Metres from the middle to the wheels. */
  readonly halfTrack: number;
  /** Metres along the vehicle. */
  readonly stations: readonly number[];
  /** Metres: the height at which the wheels hang. */
  readonly connectionY: number;
  /** Metres. */
  readonly radius: number;
  /** Metres; 0.35 when absent. */
  readonly restLength?: number;
  /** 35 when absent. */
  readonly stiffness?: number;
  /** 5 when absent. */
  readonly compression?: number;
  /** 6 when absent. */
  readonly relaxation?: number;
  /** Metres that a wheel moves at most; 0.25 when absent. */
  readonly travel?: number;
  /** 3 when absent. */
  readonly grip?: number;
  /** 1 when absent. */
  readonly sideGrip?: number;
}

interface CrashRules {
  /** m/s: a greater change of velocity within one physics step is a crash. */
  readonly crashThreshold: number;
  /** Points for every m/s beyond it. */
  readonly crashDamage: number;
}

export interface TankPhysics extends CrashRules {
  readonly suspension: Suspension;
  /** Per second: how hard a track closes on the speed that is asked of it. */
  readonly driveGain: number;
  readonly turnAssist: number;
  /** The force on every wheel while nobody drives. */
  readonly brake: number;
  /** m/s from which a driven tank crushes people. */
  readonly runOverSpeed: number;
  /** Points. */
  readonly runOverDamage: number;
}

/** The pull toward the attitude that is wanted. */
export interface AttitudeAssist {
  readonly strength: number;
  readonly damping: number;
}

export interface HeliPhysics extends CrashRules {
  readonly rotor: {
    /** Radians. */
    readonly maxTilt: number;
    /** Radians for every m/s of missing speed. */
    readonly cyclicGain: number;
    /** Per second, for a wrong vertical speed. */
    readonly verticalGain: number;
    /** The greatest lift, as a multiple of the weight. */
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

export interface JetPhysics extends CrashRules {
  readonly suspension: Suspension;
  readonly assist: AttitudeAssist & {
    /** Radians that the nose rises or falls at most. */
    readonly pitchLimit: number;
    /** Radians held by the up and down keys. */
    readonly keyboardPitch: number;
    /** Per second: the turn rate for every radian off the heading. */
    readonly turnResponse: number;
    /** Radians. */
    readonly maxBank: number;
    /** Per second: how fast slipping is cancelled. */
    readonly flightResponse: number;
    /** The most that this takes, in multiples of gravity. */
    readonly maxCorrectionG: number;
    /** Metres above the ground at which the take-off is over. */
    readonly climbOutHeight: number;
  };
  readonly aero: {
    /** kg/m³ */
    readonly density: number;
    /** m² */
    readonly wingArea: number;
    /** The lift coefficient for every radian of the angle of attack. */
    readonly liftSlope: number;
    /** The lift coefficient at no angle. */
    readonly trimLift: number;
    readonly maxLift: number;
    /** Radians. */
    readonly stallAngle: number;
    /** Drag coefficients: of the body, of lift squared, and of slipping sideways. */
    readonly baseDrag: number;
    readonly inducedDrag: number;
    readonly sideDrag: number;
    /** Newtons at full throttle. */
    readonly thrust: number;
    /** m/s at which the controls have their full effect. */
    readonly controlSpeed: number;
  };
}

interface VehicleBase {
  readonly name: string;
  /** Points. */
  readonly health: number;
  /** The share of a bullet's damage that gets through; 1 when absent. */
  readonly bulletMult?: number;
  /** Kilograms. */
  readonly mass: number;
  /** m/s. */
  readonly maxSpeed: number;
  /** m/s². */
  readonly accel: number;
  /** Metres, among vehicles and buildings. */
  readonly radius: number;
  /** The first one also runs people over. */
  readonly hitBoxes: readonly HitBox[];
  /** The first one is the driver's. */
  readonly seats: readonly VehicleSeat[];
  /** For game modes: the kind of place on a map where one stands. */
  readonly spawnAt?: string;
  /** For game modes: metres between those that stand in a row. */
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
  /** rad/s, where no physics engine runs. */
  readonly pitchRate: number;
  /** Metres from the map's centre at which it is turned back. */
  readonly airspace: number;
}

export type VehicleType = TankType | HeliType | JetType;
export type StockVehicleKind = VehicleType['kind'];
