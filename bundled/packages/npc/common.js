/** A seeded random number in a [low, high] range. */
export const between = (world, [low, high]) => low + world.random() * (high - low);

export function standStill({ input }) {
  input.moveX = 0;
  input.moveY = 0;
}

/** Whether the NPC is suppressed or was hurt a moment ago. `sinceHurt` also starts at 0 on spawning. */
export const underFire = ({ c, profile }, world) =>
  (c.suppressedUntil ?? 0) > world.time ||
  (c.sinceHurt < profile.medicCalm && (c.lastAttacker !== undefined || c.health < c.maxHealth));

/** Where the NPC believes the danger to be, if it knows. */
export const threatOf = ({ c, memory }) => c.threatPoint ?? memory?.point;

/** Fires at the brain's visible target without changing its movement. Returns whether it did. */
export const fireAtTarget = (ai, dt) => ai.fireAtVisibleTarget(dt);
