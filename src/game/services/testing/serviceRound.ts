// Test fixture for the mode services: a round on a small map.
import { GameMode } from '#game/modes/gameMode.ts';
import type { Participant } from '#game/world/participant.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { ModeServices } from '../modeServices.ts';

export class ServiceRound {
  readonly world: SmallWorld;
  game: ModeServices;

  constructor(map?: BuiltMap, Mode: typeof GameMode = GameMode) {
    this.world = new SmallWorld(map);
    this.world.dedicated = true;
    this.world.modes = { test: Mode };
    this.game = this.again();
  }

  /** Kills a participant's character and continues at once, so that it may respawn. */
  killAndContinue(participant: Participant): void {
    const { corpses } = this.world;
    corpses.configure({ continueDelay: 0 });
    participant.character?.die();
    corpses.continue(participant, corpses.inspect(participant)?.id ?? '');
  }

  /** Ends the round and starts the next one. */
  again(): ModeServices {
    this.world.reset();
    this.game = (this.world.mode as GameMode).game;
    return this.game;
  }
}
