import type { PlayedWorld } from './gameWindow.ts';
import { startWalk } from './walk.ts';

const SETTLING_STEPS = 40;

/** Starts a round of the mode in the page's `?mode=`, else of the default mode, else a free walk. */
export function startRound(world: PlayedWorld): void {
  try {
    world.reset({ mode: new URLSearchParams(location.search).get('mode') ?? undefined });
  } catch (failure) {
    console.warn(failure);
    startWalk(world);
  }
  // Loose things come to rest and people get dressed before anybody plays, and the first steps are as quick as all others.
  for (let step = 0; step < SETTLING_STEPS; step++) world.simulate(1 / 60);
}

interface EndingMode {
  resultFor?(viewer: object): unknown;
  endScreen?(result: unknown, winner: unknown, viewer: object): { readonly title: string };
}

/** How the round ended, for whoever plays here. */
export function outcome({ mode, result, winner, viewer, guard }: PlayedWorld): string {
  const { resultFor, endScreen } = (mode ?? {}) as EndingMode;
  if (!viewer) return '';
  const title = (): string | undefined =>
    endScreen?.call(mode, resultFor?.call(mode, viewer) ?? result, winner, viewer).title;
  return guard.run('The mode hook endScreen', title, undefined) ?? 'Round over';
}
