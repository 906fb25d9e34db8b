// Puts a window of the game together and lets it run.
import { SHOOTER_INPUT } from '#content/definitions/input/builtinInputs.ts';
import { createWorld } from '#game/createWorld.ts';
import { interfaceProfile } from '#simulation/playerInput/inputProfiles.ts';
import { createViewmodel } from '../camera/heldItem/heldItemView.ts';
import { PlayerView } from '../camera/playerView.ts';
import { PlayerController } from '../controls/playerController.ts';
import { input } from '../input/deviceInput.ts';
import { BrowserPresentation } from '../presentation/browserPresentation.ts';
import { createStage } from '../rendering/createStage.ts';
import type { Stage } from '../rendering/stage.ts';
import { createBanner } from './banner.ts';
import { createCard } from './card/card.ts';
import { createEntryPrompt } from './entryPrompt.ts';
import { runFrames } from './frames.ts';
import type { DebuggingHandle, FrameScheduler, GameWindow, PlayedWorld } from './gameWindow.ts';
import { createHint } from './hint.ts';
import { connectDevices, createPlaying } from './playing.ts';
import { applyPreferences, choicesOf, savedPreferences } from './preferences.ts';
import { provocation } from './provocation.ts';
import { outcome, startRound } from './round.ts';
import { createStep } from './step.ts';
import { syncView } from './syncView.ts';
import { WALK } from './walk.ts';

export interface WindowElements {
  /** The picture of the world is put into it. */
  readonly picture: HTMLElement;
  /** What stands in front of the picture while nobody plays. */
  readonly menu: HTMLElement;
}

/** Hears what is being made, for whoever waits. */
type Tell = (text: string) => void;

export async function boot({ picture, menu }: WindowElements, tell: Tell): Promise<void> {
  const stage = createStage(picture, savedPreferences());
  try {
    const game = await openGame(stage, tell);
    tell('Lighting the streets...');
    await textIsShown();
    // The camera first: what is near it decides who casts a shadow.
    syncView(game, 0);
    game.world.present();
    await stage.compile();
    stage.render();
    start(game, picture, menu);
  } catch (failure) {
    stage.dispose();
    throw failure;
  }
}

/** Milliseconds. */
const OUTCOME_SHOWN = 10_000;

async function openGame(stage: Stage, tell: Tell): Promise<GameWindow> {
  const presentation = new BrowserPresentation(stage);
  const mapId = new URLSearchParams(location.search).get('map') ?? undefined;
  const made = await createWorld(mapId, { presentation, onProgress: tell });
  const equipped = Object.assign(made, { modeClass: WALK, preferences: savedPreferences() });
  const world: PlayedWorld = Object.assign(equipped, { view: new PlayerView(equipped) });
  const hands = createViewmodel(stage.camera);
  const game: GameWindow = {
    stage,
    presentation,
    world,
    hands,
    input,
    driver: undefined,
    consoleTimeScale: 1,
  };
  world.drivePlayer = (body) => {
    const driver = new PlayerController(body, world);
    game.driver = driver;
    return driver;
  };
  world.resetView = () => world.view.reset();
  startRound(world);
  applyPreferences(game, world.preferences);
  return game;
}

function start(game: GameWindow, picture: HTMLElement, menu: HTMLElement): void {
  const { world } = game;
  const page = menu.ownerDocument;
  const banner = createBanner(page);
  const playing = createPlaying(game, (isShown) => {
    menu.hidden = !isShown;
  });
  connectDevices(game, playing, banner);
  world.events.on('chat', ({ participant, message }) => {
    if (participant === world.viewer) banner(message.text);
  });
  world.onEnd = () => {
    playing.leave();
    banner(outcome(world), OUTCOME_SHOWN);
  };
  world.onProvoked = (character, attacker) => {
    const announcement = provocation(world, character, attacker);
    if (announcement) banner(...announcement);
  };
  const card = createCard(page, {
    place: world.map.def.label,
    profiles: { body: SHOOTER_INPUT, interface: interfaceProfile(world) },
    choices: choicesOf(game),
    play: playing.play,
  });
  menu.replaceChildren(card);
  picture.classList.add('ready');
  const overlays = { prompt: createEntryPrompt(page, playing.enterGame), hint: createHint(page, game) };
  const scheduler: FrameScheduler = { requestFrame: (frame) => requestAnimationFrame(frame) };
  runFrames({ step: createStep(game, playing, overlays), after: () => input.endFrame() }, (frame) =>
    scheduler.requestFrame(frame),
  );
  Object.assign(globalThis, { __qv: debuggingHandle(game, scheduler) });
}

function debuggingHandle(game: GameWindow, scheduler: FrameScheduler): DebuggingHandle {
  const { world, input, stage } = game;
  return {
    ...{ world, input, stage, game, scheduler },
    step(dt = 1 / 60, count = 1) {
      for (let n = 0; n < count; n++) world.update(dt);
      syncView(game);
    },
  };
}

/** The page draws nothing while it is busy: it needs a moment before. */
const textIsShown = (): Promise<unknown> => new Promise((resolve) => setTimeout(resolve, 30));
