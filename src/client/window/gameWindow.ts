import type { World } from '#game/world/world.ts';
import type { ModeControls } from '#simulation/controls/modeControls.ts';
import type { Viewmodel } from '../camera/heldItem/heldItemView.ts';
import type { PlayerView } from '../camera/playerView.ts';
import type { PlayerController } from '../controls/playerController.ts';
import type { DeviceInput } from '../input/deviceInput.ts';
import type { BrowserPresentation } from '../presentation/browserPresentation.ts';
import type { Stage } from '../rendering/stage.ts';
import type { ClientPreferences } from '../settings/clientPreferences.ts';

/** The world that a window plays, with what the window adds to it. */
export type PlayedWorld = World & {
  preferences: ClientPreferences;
  readonly modeClass: ModeControls;
  readonly view: PlayerView;
};

/** What lives as long as a window of the game. */
export interface GameWindow {
  readonly stage: Stage;
  readonly presentation: BrowserPresentation;
  readonly world: PlayedWorld;
  readonly hands: Viewmodel;
  readonly input: DeviceInput;
  /** Drives the player's body, while there is one. */
  driver: PlayerController | undefined;
  /** How fast the world's time passes at this machine. */
  consoleTimeScale: number;
}

/** What the browser's own tools and tests find as `__qv`. */
export interface DebuggingHandle extends Pick<GameWindow, 'world' | 'input' | 'stage'> {
  readonly game: GameWindow;
  readonly scheduler: FrameScheduler;
  /** Lets the world take whole steps by hand; a sixtieth of a second each, when nothing else is said. */
  step(dt?: number, count?: number): void;
}

/** Schedules the game loop's next frame. Tests replace `requestFrame` to run frames by hand. */
export interface FrameScheduler {
  requestFrame(frame: FrameRequestCallback): unknown;
}
