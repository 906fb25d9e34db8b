export interface ProneStance {
  /** Metres: the top of the hit box lying down. */
  readonly height: number;
  /** Metres. */
  readonly eyeHeight: number;
  /** Metres: the hit box along the facing direction, centred on the body's position. */
  readonly length: number;
  /** Metres. */
  readonly width: number;
  /** Of the walking speed. */
  readonly speed: number;
  /** Of a weapon's spread. */
  readonly spread: number;
  /** Of a weapon's recoil. */
  readonly recoil: number;
  /** Seconds to go down or get up. */
  readonly transition: number;
  /** Rise over run: on steeper ground nobody lies down. */
  readonly maxSlope: number;
}

export interface CharacterTuning {
  /** Beyond `distance` metres from the camera people are animated only every `every`-th frame. */
  readonly animLod: { readonly distance: number; readonly every: number };
  /** Points. */
  readonly health: number;
  /** Points, when rested. */
  readonly stamina: number;
  /** m/s. */
  readonly walkSpeed: number;
  /** m/s. */
  readonly swimSpeed: number;
  /** m/s² that movement input gives in the air. */
  readonly airControl: number;
  /** m/s upward. */
  readonly jumpSpeed: number;
  /** Metres above the feet. */
  readonly eyeHeight: number;
  /** Metres, standing. */
  readonly height: number;
  /** Metres that a full crouch takes off the body and the eyes. */
  readonly crouchDrop: number;
  /** Of the walking speed, at full crouch. */
  readonly crouchSpeed: number;
  /** Of a weapon's spread, at full crouch. */
  readonly crouchSpread: number;
  /** How much of a crouch a second. */
  readonly crouchRate: number;
  readonly prone: ProneStance;
  /** Metres. */
  readonly radius: number;
  /** Metres: the eyes above the waves. */
  readonly swimHeadY: number;
  /** Points a second, treading water. */
  readonly staminaDrainIdle: number;
  /** Points a second, swimming. */
  readonly staminaDrainSwim: number;
  /** Points a second, at rest. */
  readonly staminaRegen: number;
  /** Seconds of rest before stamina comes back. */
  readonly staminaRegenDelay: number;
  /** Of the walking speed. */
  readonly sprintMultiplier: number;
  /** Points a second. */
  readonly sprintDrain: number;
  /** Points: who ran dry sprints again from here. */
  readonly sprintRecover: number;
  /** Seconds without damage before health comes back. */
  readonly healthRegenDelay: number;
  /** Points a second. */
  readonly healthRegen: number;
  /** Of the walking speed, aiming down the sights. */
  readonly aimMoveMultiplier: number;
  /** Seconds from the start of drowning to death. */
  readonly drownTime: number;
  /** Metres: the tallest ledge that people walk up. */
  readonly stepUp: number;
  /** Metres: in deeper water people swim. */
  readonly swimDepth: number;
  /** Metres: in shallower water swimmers stand up. */
  readonly standDepth: number;
}

/** What a person in the world can do, and how fast it tires them. */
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
