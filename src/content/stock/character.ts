/** The furthest that a character looks up or down, in radians. */
export const PITCH_LIMIT = 1.45;

/** Metres from the eyes within which the interact key works on a door, an object or a boat's seat. */
export const USE_REACH = 3.2;

/** Walk cycle phase per second at walking speed. */
export const WALK_PHASE_RATE = 9;

export interface ProneStance {
  /** Hitbox height, in metres. */
  readonly height: number;
  /** Metres. */
  readonly eyeHeight: number;
  /** Hitbox length along the facing direction, centred on the body, in metres. */
  readonly length: number;
  /** Metres. */
  readonly width: number;
  /** Walk speed multiplier. */
  readonly speed: number;
  /** Weapon spread multiplier. */
  readonly spread: number;
  /** Weapon recoil multiplier. */
  readonly recoil: number;
  /** Seconds to go down or get up. */
  readonly transition: number;
  /** Steepest slope (rise over run) on which a character can go prone. */
  readonly maxSlope: number;
}

export interface CharacterTuning {
  /** Animation LOD: beyond `distance` metres from the camera, characters animate once per `every` frames. */
  readonly animLod: { readonly distance: number; readonly every: number };
  /** Maximum hit points. */
  readonly health: number;
  /** Maximum stamina points. */
  readonly stamina: number;
  /** m/s. */
  readonly walkSpeed: number;
  /** m/s. */
  readonly swimSpeed: number;
  /** Acceleration from movement input while airborne, in m/s². */
  readonly airControl: number;
  /** m/s upward. */
  readonly jumpSpeed: number;
  /** Metres above the feet. */
  readonly eyeHeight: number;
  /** Metres, standing. */
  readonly height: number;
  /** Metres by which a full crouch lowers the body and the eyes. */
  readonly crouchDrop: number;
  /** Walk speed multiplier at full crouch. */
  readonly crouchSpeed: number;
  /** Weapon spread multiplier at full crouch. */
  readonly crouchSpread: number;
  /** Crouch blend per second. */
  readonly crouchRate: number;
  readonly prone: ProneStance;
  /** Metres. */
  readonly radius: number;
  /** Eye height above the waves, in metres. */
  readonly swimHeadY: number;
  /** Points per second while treading water. */
  readonly staminaDrainIdle: number;
  /** Points per second while swimming. */
  readonly staminaDrainSwim: number;
  /** Points per second at rest. */
  readonly staminaRegen: number;
  /** Seconds of rest before stamina regenerates. */
  readonly staminaRegenDelay: number;
  /** Multiplies the walk speed. */
  readonly sprintMultiplier: number;
  /** Stamina points per second. */
  readonly sprintDrain: number;
  /** Stamina points needed to sprint again after exhaustion. */
  readonly sprintRecover: number;
  /** Seconds without damage before health regenerates. */
  readonly healthRegenDelay: number;
  /** Hit points per second. */
  readonly healthRegen: number;
  /** Walk speed multiplier while aiming down sights. */
  readonly aimMoveMultiplier: number;
  /** Seconds from the start of drowning to death. */
  readonly drownTime: number;
  /** Maximum step height, in metres. */
  readonly stepUp: number;
  /** Water depth in metres above which characters swim. */
  readonly swimDepth: number;
  /** Water depth in metres below which swimmers stand up. */
  readonly standDepth: number;
}

/** Character movement, health and stamina tuning. */
export const CHARACTER: CharacterTuning = {
  animLod: { distance: 45, every: 3 },
  health: 100,
  stamina: 100,
  walkSpeed: 3.5,
  swimSpeed: 2.6,
  airControl: 4,
  jumpSpeed: 6.4,
  eyeHeight: 1.62,
  height: 1.95,
  crouchDrop: 0.55,
  crouchSpeed: 0.55,
  crouchSpread: 0.8,
  crouchRate: 8,
  prone: {
    height: 0.55,
    eyeHeight: 0.38,
    length: 1.9,
    width: 0.62,
    speed: 0.25,
    spread: 0.6,
    recoil: 0.7,
    transition: 0.6,
    maxSlope: 0.45,
  },
  radius: 0.45,
  swimHeadY: 0.18,
  staminaDrainIdle: 4,
  staminaDrainSwim: 7,
  staminaRegen: 20,
  staminaRegenDelay: 0.8,
  sprintMultiplier: 1.8,
  sprintDrain: 22,
  sprintRecover: 25,
  healthRegenDelay: 6,
  healthRegen: 6,
  aimMoveMultiplier: 0.6,
  drownTime: 3,
  stepUp: 0.8,
  swimDepth: 1.3,
  standDepth: 0.9,
};
