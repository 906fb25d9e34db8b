import type { CharacterState } from '#simulation/characters/characterState.ts';

/** Aim progress above which the view goes through the scope. */
const SCOPED_AIM_THRESHOLD = 0.85;

export const isScoped = ({ item: { def }, aimT }: CharacterState): boolean =>
  def.kind === 'gun' && def.scope === true && aimT > SCOPED_AIM_THRESHOLD;

/** Whether the player sees the scope's edge around the view. */
export const showsScope = (player: CharacterState): boolean =>
  player.alive && !player.inVehicle && isScoped(player);
