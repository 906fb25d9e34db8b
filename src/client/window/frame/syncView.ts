import { clock } from '#core/clock.ts';
import type { Status } from '#game/world/rounds/playerRequests.ts';
import type { World } from '#game/world/world.ts';
import type { ClientWorld, GameWindow } from '../gameWindow.ts';
import { updateDeathScreen } from '../routing/deathScreen.ts';
import { awaitingEntry, syncUi } from '../routing/inputMode.ts';
import { watchActor } from '../session/watchActor.ts';

/** Waves that only touch the lens don't count as being under water. */
const SUBMERGED_METRES = 0.02;

/** Makes the new round's panel as soon as it can draw. */
export function syncPanel(game: GameWindow): void {
  // A new character closes the screens of the last one, but not those that open with the new round's panel.
  watchActor(game);
  // For who joins between two rounds, its dialogs would cover the end of the last one.
  if (game.hud.source.hasStatus() && game.world.state !== 'over') game.hud.panel.create();
}

/** Brings everything that is drawn over and around the world up to date, once per frame. */
export function syncView(game: GameWindow, dt = 1 / 60): void {
  syncPanel(game);
  game.touch.update();
  game.chat.update();
  updateDeathScreen(game);
  const status = game.world.status();
  followPlayer(game, dt, status);
  game.hud.update(game.stage.camera, status);
  game.inventory.update();
  // While local play waits for a click or a server is silent, characters are frozen in mid-stride.
  if (game.world.remote?.isSilent ?? awaitingEntry(game)) game.sound.reset();
  else game.sound.update(game.stage.camera);
  syncUi(game, status);
}

export interface ViewedWorld extends Pick<GameWindow, 'stage' | 'presentation' | 'hands'> {
  readonly world: World & Pick<ClientWorld, 'view'>;
}

/** Places the camera, and what follows it. */
export function followPlayer(game: ViewedWorld, dt: number, { creatorMode }: Status): void {
  const { stage, world, presentation, hands } = game;
  const { player, view } = world;
  if (!player) {
    hands.hide();
    return;
  }
  const rig = view.apply(player, stage.camera, dt);
  const { position } = stage.camera;
  stage.setUnderwater(position.y < world.waveHeight(position.x, position.z) - SUBMERGED_METRES);
  stage.followSun(position);
  presentation.ocean.update(position.x, position.z);
  hands.update(player, clock.t, rig.showsHands(), typeof creatorMode === 'string' ? creatorMode : undefined);
  presentation.followHands(hands.muzzles());
}

/** Shows everything where it is, for a world that waits for its first step. */
export function presentWaiting(game: GameWindow): void {
  const { world, lastStatus } = game;
  // The camera first: what is near it decides who is visible and casts shadows.
  followPlayer(game, 0, lastStatus);
  world.shadowT = 0;
  world.present();
}
