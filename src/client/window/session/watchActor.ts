import type { GameWindow } from '../gameWindow.ts';

export interface ActorWatch extends Pick<GameWindow, 'screens' | 'watchedActor' | 'watchedAlive'> {
  readonly world: Pick<GameWindow['world'], 'player'>;
}

/** Turns changes of the player's character into lifecycle events, which close the screens that are bound to it. */
export function watchActor(game: ActorWatch): void {
  const { watchedActor, watchedAlive, screens } = game;
  const { player } = game.world;
  const isAlive = player?.alive ?? false;
  game.watchedActor = player;
  game.watchedAlive = isAlive;
  if (player !== watchedActor) screens.transition(watchedActor && isAlive ? 'respawn' : 'actor-change');
  else if (watchedAlive && !isAlive) screens.transition('death');
}
