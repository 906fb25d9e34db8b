import { CHARACTER } from '#content/stock/character.ts';
import type { CharacterState } from '../characterState.ts';

/**
 * Metres by which a step up or down may be higher than a body takes it. Two and four steps of the building kit are exactly
 * as high, and clients know heights to the centimetre.
 */
export const STEP_TOLERANCE = 0.015;

/** The height of the ground at (x, z) for a walking body, which may step higher than people do. */
export function walkingHeight({ world, pos, body }: CharacterState, x: number, z: number): number {
  const ground = world.landingHeight(x, z, pos.y);
  const higher = body.stepUp - CHARACTER.stepUp;
  return higher > 0 ? Math.max(ground, world.groundHeight(x, z, pos.y + higher)) : ground;
}
