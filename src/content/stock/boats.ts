/** Metres, in the boat's own frame: +Z toward the bow, +Y up. */
export interface DeckArea {
  readonly minX: number;
  readonly maxX: number;
  readonly minZ: number;
  readonly maxZ: number;
}

export interface BoatSeat {
  /** Metres. */
  readonly pos: readonly [number, number, number];
  /** Metres from the seat up to the eyes. */
  readonly eye: number;
  /** Who sits here steers. */
  readonly helm: boolean;
  /** Metres: where the occupant stands up, and where people walk to sit down. */
  readonly standSpot: readonly [number, number, number];
}

export interface BoatPhysics {
  readonly buoyancy: {
    /** Metres, [x, z]: the points of the hull that the water lifts. */
    readonly points: readonly (readonly [number, number])[];
    /** Lift a metre of immersion, as a share of the weight that rests on the point. */
    readonly stiffness: number;
    /** Lift lost a m/s of rising, s/m. */
    readonly damping: number;
    /** The most a point lifts, as a multiple of its share of the weight. */
    readonly maxLift: number;
    /** Per second, against the speed through the water. */
    readonly drag: number;
    /** Per second, against drifting sideways. */
    readonly lateralDrag: number;
  };
  /** m/s², the most that the helm gives. */
  readonly propulsion: number;
  /** How hard the hull is pulled toward the wanted yaw rate. */
  readonly rudder: number;
}

export interface BoatType {
  /** The model that is drawn. */
  readonly model: string;
  /** Kilograms. */
  readonly mass: number;
  readonly physics: BoatPhysics;
  /** Points of the hull; at 0 the boat sinks. */
  readonly hp: number;
  /** m/s. */
  readonly maxSpeed: number;
  /** m/s. */
  readonly reverseSpeed: number;
  /** Per second: how fast the speed closes on what the throttle asks for. */
  readonly accel: number;
  /** Per second: how fast the speed dies without throttle. */
  readonly coastDrag: number;
  /** rad/s at full helm. */
  readonly turnRate: number;
  /** Metres, among boats. */
  readonly radius: number;
  /** Metres from the water's surface up to the boat's origin. */
  readonly floatOffset: number;
  /** Metres: where people stand. */
  readonly deckY: number;
  /** Where people walk. */
  readonly deck: DeckArea;
  /** Where people who fall land on the deck. */
  readonly landing: DeckArea;
  /** What bullets hit, and what piers and swimmers are kept out of. */
  readonly hull: DeckArea & { readonly minY: number; readonly maxY: number };
  /** Metres from the hull at which a swimmer can still climb aboard. */
  readonly climbReach: number;
  readonly seats: readonly BoatSeat[];
  /** How the boat rides the waves where no physics engine runs. */
  readonly wave: {
    /** Metres ahead and astern at which the waves are read. */
    readonly length: number;
    /** Metres to either side. */
    readonly width: number;
    /** Of the waves' own slope. */
    readonly pitchDamp: number;
    readonly rollDamp: number;
  };
  /** Seconds from the start of sinking until the boat is gone. */
  readonly sinkDuration: number;
}

/** The boats that ship with the program; every other boat is laid over the rowboat. */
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
