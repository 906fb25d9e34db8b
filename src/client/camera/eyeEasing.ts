import { clamp, flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CharacterState, MovementState } from '#simulation/characters/characterState.ts';
import { eyeWorld } from '#simulation/characters/pose/eyes.ts';
import type { CameraWorld } from './cameraWorld.ts';
import { MAX_FRAME_SECONDS, TELEPORT_DISTANCE } from './stairSmoothing.ts';

/** Metres per second at which the displayed eyes follow, beyond the body's own movement. No stance changes faster. */
const MAX_SPEED = 6;
/** Metres. The eyes cut further than this. */
const MAX_LEAP = 3;
/** Minimum metres from what is in the way to the eyes. It may be nearer to them on the side. */
const CLEARANCE = 0.12;
const SIDE_CLEARANCE = 0.08;
const ON_FOOT: ReadonlySet<MovementState> = new Set(['ground', 'air', 'swim', 'drown']);

const UP = new V(0, 1, 0);
const shown = new V();
const expected = new V();
const neck = new V();
const way = new V();
const beside = new V();
const from = new V();

/**
 * Moves the displayed eyes gradually where the real ones leap: into the water, off a stair, or out of a lean that a jump
 * ends. Purely visual: shots and other queries use the real eye position.
 */
export class EyeEasing {
  /** Metres from the eyes to where they are displayed. */
  readonly shift = new V();
  /** How much further than the character the view leans to the right, in metres. */
  lean = 0;
  actor: CharacterState | undefined;
  #placement: number | undefined;
  #state: MovementState | undefined;
  #yaw = 0;
  /** How far the view leans. */
  #leaned = 0;
  readonly #feet = new V();
  /** The eyes without easing. */
  readonly #eyes = new V();

  reset(): void {
    this.actor = undefined;
    this.shift.set(0, 0, 0);
    this.lean = 0;
  }

  /** `eyes` are where they would be displayed without easing. */
  update(character: CharacterState, eyes: V, dt: number, world: CameraWorld): void {
    const { pos, state, yaw, lean, viewPlacement } = character;
    shown.copy(eyes);
    this.lean = 0;
    if (this.#isContinuous(character, dt)) {
      const reach = MAX_SPEED * dt;
      shown.sub(this.#carry(character, eyes));
      const leap = shown.length();
      if (leap > reach && leap < MAX_LEAP) shown.setLength(reach);
      shown.add(expected);
      this.lean = this.#leaned + clamp(lean - this.#leaned, -reach, reach) - lean;
    }
    if (ON_FOOT.has(state)) keepClear(character, world);
    this.shift.copy(shown).sub(eyes);
    this.actor = character;
    this.#placement = viewPlacement;
    this.#state = state;
    this.#yaw = yaw;
    this.#leaned = lean + this.lean;
    this.#feet.copy(pos);
    this.#eyes.copy(eyes);
  }

  #isContinuous(character: CharacterState, dt: number): boolean {
    const { pos, state, viewPlacement } = character;
    return (
      this.actor === character &&
      this.#placement === viewPlacement &&
      this.#state !== undefined &&
      ON_FOOT.has(this.#state) &&
      ON_FOOT.has(state) &&
      dt > 0 &&
      dt <= MAX_FRAME_SECONDS &&
      flatDistance(pos, this.#feet) < TELEPORT_DISTANCE
    );
  }

  /** Where the body takes the displayed eyes. On entering or leaving the water, it only moves the feet up or down. */
  #carry({ pos, yaw, state }: CharacterState, eyes: V): V {
    expected.copy(this.#eyes).add(this.shift);
    const { y } = expected;
    expected
      .sub(this.#feet)
      .applyAxisAngle(UP, yaw - this.#yaw)
      .add(pos);
    if (state === this.#state) expected.y = y + eyes.y - this.#eyes.y;
    else if (this.#state !== 'air') expected.y = y;
    return expected;
  }
}

/** Metres to the side of the way to the eyes that also have to be free. */
const PROBES = [0, -SIDE_CLEARANCE, SIDE_CLEARANCE];

/** Pulls the displayed eyes back to the body in front of what is between, and out of the ground of a slope. */
function keepClear(character: CharacterState, world: CameraWorld): void {
  const { pos } = character;
  const { y } = eyeWorld(character, neck);
  neck.copy(pos).setY(y);
  way.copy(shown).sub(neck);
  const length = way.length();
  if (length === 0) return;
  way.divideScalar(length);
  beside.set(-way.z, 0, way.x).normalize();
  let room = length;
  for (const aside of PROBES) {
    const wall = world.rayStatic(from.copy(neck).addScaledVector(beside, aside), way, length + CLEARANCE);
    // A body on the ground may lie against a low wall.
    if (wall && (aside === 0 || wall.t > 0)) room = Math.min(room, Math.max(0, wall.t - CLEARANCE));
  }
  shown.copy(neck).addScaledVector(way, room);
  shown.y = Math.max(shown.y, Math.min(y, world.landingHeight(shown.x, shown.z, pos.y) + CLEARANCE));
}
