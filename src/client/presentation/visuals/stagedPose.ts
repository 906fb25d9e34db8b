import { V } from '#core/vector.ts';
import type { ConstructionStatus } from '#game/sandbox/construction/constructionStatus.ts';
import { pointAhead } from '#game/sandbox/construction/picking.ts';
import { halfHeight } from '#game/sandbox/construction/target.ts';
import { movedSpot } from '#game/sandbox/tools/placement.ts';
import type { World } from '#game/world/world.ts';
import { Quaternion } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';

type Staged = NonNullable<ConstructionStatus['preview']>;

/** Per second. */
const EASING_RATE = 12;
/** Seconds without an update after which the next pose is taken over at once. */
const MAX_PAUSE = 0.25;

const eye = new V();
const latestOrigin = new V();
const latestRotation = new Quaternion();

/**
 * The pose of what the gravity tool moves. A server's status comes only a few times a second, so in between the
 * destination follows the player's own view, and the rest is smoothed.
 */
export class StagedPose {
  readonly position = new V();
  readonly rotation = new Quaternion();
  /** Where the thing is now. */
  readonly origin = new V();
  #staged: Staged | undefined;
  /** From the eye to what is held, in metres. */
  #distance = 0;
  #time = -Infinity;

  update(world: World, player: Character, staged: Staged, isHeld: boolean): this {
    const elapsed = world.time - this.#time;
    const isNew = staged !== this.#staged;
    this.#time = world.time;
    this.#staged = staged;
    latestOrigin.fromArray(staged.origin);
    latestRotation.set(...staged.rotation);
    const isSmoothed = world.remote && elapsed >= 0 && elapsed < MAX_PAUSE;
    const share = isSmoothed ? 1 - Math.exp(-EASING_RATE * elapsed) : 1;
    this.origin.lerp(latestOrigin, share);
    this.rotation.slerp(latestRotation, share);
    if (!world.remote) this.position.fromArray(staged.position);
    else if (!isHeld) {
      const { base } = movedSpot(world, player, staged.object, latestRotation, latestOrigin);
      this.position.copy(base).y += halfHeight(staged.size, latestRotation) + (staged.lift ?? 0);
    } else {
      if (isNew) this.#distance = player.eyeWorld(eye).distanceTo(this.position.fromArray(staged.position));
      pointAhead(player, this.#distance, this.position);
    }
    return this;
  }
}
