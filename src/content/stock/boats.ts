import type { Bounds } from '#core/bounds.ts';
import type { Vector3Tuple } from '#core/vector.ts';

/** Metres in the boat's local space: +Z toward the bow, +Y up. */
type DeckArea = Readonly<Bounds>;

export interface BoatSeat {
  /** Metres. */
  readonly pos: Vector3Tuple;
  /** Eye height above the seat, in metres; defaults to 1. */
  readonly eye: number;
  /** This seat steers; defaults to false. */
  readonly helm: boolean;
  /** Metres: where the occupant stands up, and where characters walk to in order to sit down. */
  readonly standSpot: Vector3Tuple;
}

export interface BoatPhysics {
  readonly buoyancy: {
    /** Buoyancy sample points [x, z] on the hull, in metres. */
    readonly points: readonly (readonly [number, number])[];
    /** Lift per metre of immersion, as a fraction of the point's share of the weight. */
    readonly stiffness: number;
    /** Lift lost per m/s of upward velocity, in s/m. */
    readonly damping: number;
    /** Maximum lift of a point, as a multiple of its share of the weight. */
    readonly maxLift: number;
    /** Water drag, per second. */
    readonly drag: number;
    /** Sideways drag, per second. */
    readonly lateralDrag: number;
  };
  /** Maximum acceleration, in m/s². */
  readonly propulsion: number;
  /** Gain toward the target yaw rate. */
  readonly rudder: number;
  /** With "row", it pushes in strokes and swings its oars. */
  readonly propulsionMode?: string;
  /** Seconds per stroke; defaults to 1.4. */
  readonly rowPeriod?: number;
  /** The fraction of a stroke that pushes; defaults to 0.35. */
  readonly rowPowerFraction?: number;
}

export interface BoatType {
  /** Model id. */
  readonly model: string;
  /** Kilograms. */
  readonly mass: number;
  readonly physics: BoatPhysics;
  /** Hull hit points; the boat sinks at 0. */
  readonly hp: number;
  /** m/s. */
  readonly maxSpeed: number;
  /** m/s. */
  readonly reverseSpeed: number;
  /** Rate at which the speed approaches the throttle's target, per second. */
  readonly accel: number;
  /** Rate at which the speed decays without throttle, per second. */
  readonly coastDrag: number;
  /** rad/s at full helm. */
  readonly turnRate: number;
  /** Boat-to-boat collision radius, in metres. */
  readonly radius: number;
  /** Height of the boat's origin above the water, in metres. */
  readonly floatOffset: number;
  /** Deck height, in metres. */
  readonly deckY: number;
  /** The walkable area. */
  readonly deck: DeckArea;
  /** The area in which falling characters land on the deck. */
  readonly landing: DeckArea;
  /** Hitbox for bullets, and collision box against piers and swimmers. */
  readonly hull: DeckArea & { readonly minY: number; readonly maxY: number };
  /** Metres from the hull at which a swimmer can still climb aboard. */
  readonly climbReach: number;
  readonly seats: readonly BoatSeat[];
  /** Kinematic wave following, used without a physics engine. */
  readonly wave: {
    /** Wave sample distance fore and aft, in metres. */
    readonly length: number;
    /** Wave sample distance to either side, in metres. */
    readonly width: number;
    /** Multiplier on the wave slope, lengthwise. */
    readonly pitchDamp: number;
    /** Multiplier on the wave slope, sideways. */
    readonly rollDamp: number;
  };
  /** Seconds from the start of sinking until the boat is gone. */
  readonly sinkDuration: number;
}

/** The stock boats. Every other boat type extends the rowboat. */
export const BOAT_TYPES: { readonly rowboat: BoatType } = {
  rowboat: {
    model: 'rowboat',
    mass: 250,
    physics: {
      buoyancy: {
        points: [
          [-1, -2.4],
          [1, -2.4],
          [-1, 0.5],
          [1, 0.5],
          [-1, 3.3],
          [1, 3.3],
        ],
        stiffness: 3.5,
        damping: 1.8,
        maxLift: 3,
        drag: 1.2,
        lateralDrag: 2.5,
      },
      propulsion: 3,
      rudder: 2.5,
    },
    hp: 100,
    maxSpeed: 8,
    reverseSpeed: 3,
    accel: 1.2,
    coastDrag: 0.6,
    turnRate: 0.9,
    radius: 3.3,
    floatOffset: -0.32,
    deckY: 0.2,
    deck: { minX: -0.85, maxX: 0.85, minZ: -1.85, maxZ: 3.1 },
    landing: { minX: -1.15, maxX: 1.15, minZ: -2.9, maxZ: 3.9 },
    hull: { minX: -1.35, maxX: 1.35, minY: -0.5, maxY: 1.05, minZ: -3.15, maxZ: 4.45 },
    climbReach: 1.8,
    seats: [{ pos: [0, 0.62, -2.25], eye: 0.95, helm: true, standSpot: [0, 0.2, -1.6] }],
    wave: { length: 2.8, width: 1.2, pitchDamp: 0.8, rollDamp: 0.6 },
    sinkDuration: 7,
  },
};
