import type { Vector3Like } from '#core/vector.ts';
import type { ConsoleActor, ConsoleGame } from '../consoleGame.ts';
import { type EngineContext, gameOf, livingCaller } from './engineContext.ts';

/** In metres. */
const MAX_INSPECT_DISTANCE = 100;
/** Minimum cosine of the angle between the view direction and the target. */
const MIN_AIM_COSINE = 0.97;

export function inspect(context: EngineContext, { target }: { target: string }): object {
  const { character } = livingCaller(context);
  const game = gameOf(context);
  const found = target === 'me' ? character : aimedAt(game, character);
  if (!found) throw new Error(`Aim at a visible actor within ${MAX_INSPECT_DISTANCE}m`);
  return game.actors.inspect(found);
}

/** The nearest living actor within the viewer's aim cone and line of sight. */
function aimedAt({ actors, combat }: ConsoleGame, viewer: ConsoleActor): ConsoleActor | undefined {
  const eye = actors.eye(viewer);
  const look = actors.direction(viewer);
  return actors
    .all({ alive: true })
    .filter((actor) => actor !== viewer)
    .map((actor) => ({ actor, ...sightOf(eye, look, actors.eye(actor)) }))
    .filter(({ distance, cosine }) => distance < MAX_INSPECT_DISTANCE && cosine > MIN_AIM_COSINE)
    .sort((a, b) => a.distance - b.distance)
    .find(({ at }) => combat.lineOfSight(eye, at))?.actor;
}

function sightOf(
  eye: Vector3Like,
  look: Vector3Like,
  at: Vector3Like,
): { at: Vector3Like; distance: number; cosine: number } {
  const [x, y, z] = [at.x - eye.x, at.y - eye.y, at.z - eye.z];
  const distance = Math.hypot(x, y, z);
  return { at, distance, cosine: (x * look.x + y * look.y + z * look.z) / distance };
}
