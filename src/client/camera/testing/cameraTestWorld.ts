import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ModeControls } from '#simulation/controls/modeControls.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { CameraWorld } from '../cameraWorld.ts';
import { PlayerView } from '../playerView.ts';

/** A small world with a local player and a `PlayerView`. */
export class CameraTestWorld extends SmallWorld implements CameraWorld {
  override modeClass: ModeControls | undefined = { views: ['first', 'third'] };
  readonly controls = this.packages.controls;
  preferences = { fov: 72 };
  readonly view: PlayerView;
  readonly me: Character;

  constructor(map?: BuiltMap) {
    super(map);
    this.state = 'play';
    this.view = new PlayerView(this);
    this.me = this.character(0, 0, 0, { isPlayer: true });
    // Tests move the player directly.
    this.possess(this.join({ local: true }), this.me, { update: () => {} });
  }
}
