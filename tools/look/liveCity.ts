// The city that ships with the program with people in it, drawn by its own presentation.
import { createViewmodel } from '#client/camera/heldItem/heldItemView.ts';
import { PlayerView } from '#client/camera/playerView.ts';
import { BrowserPresentation } from '#client/presentation/browserPresentation.ts';
import { applyGraphics } from '#client/rendering/applyGraphics.ts';
import { createStage } from '#client/rendering/createStage.ts';
import type { Stage } from '#client/rendering/stage.ts';
import { clientValues } from '#client/settings/clientPreferences.ts';
import type { GraphicsPreset } from '#client/settings/graphicsSettings.ts';
import type { GameWindow, PlayedWorld } from '#client/window/gameWindow.ts';
import { syncView } from '#client/window/syncView.ts';
import { startWalk, WALK } from '#client/window/walk.ts';
import { MODELS } from '#content/stock/models.ts';
import { OUTFITS } from '#content/stock/outfits.ts';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { createOnMap } from '#game/createWorld.ts';
import type { Character } from '#simulation/characters/character.ts';
import { rollOutfit } from '#simulation/inventory/dressing.ts';
import { createCityMap } from '#simulation/map/city/cityMap.ts';
import { addPlaces } from '#simulation/map/places.ts';
import { CITY, cityLibrary } from './city.ts';

/**
 * Seconds per simulated step. `pass` counts in it and `show` takes it by default, so `pass(2)`
 * makes 120 steps.
 */
const STEP = 1 / 60;
/**
 * The last entry is a choice too: whoever draws `undefined` stands there without an activity.
 */
const ACTIVITIES = ['chat', 'phone', 'look', undefined] as const;

export class LiveCity {
  readonly game: Pick<GameWindow, 'stage' | 'presentation' | 'world' | 'hands'>;

  /** With a player who has just begun to walk. */
  static async open(canvas: HTMLCanvasElement, preset: GraphicsPreset = 'medium'): Promise<LiveCity> {
    // One preferences object serves the stage, the world and `applyGraphics`, so all three work
    // from the same preset.
    const preferences = clientValues({ graphicsPreset: preset });
    const stage = createStage(canvas, preferences);
    const presentation = new BrowserPresentation(stage);
    const library = await cityLibrary();
    // The map is built under `presentation.root`, so the presentation has to exist before the map
    // does.
    const map = addPlaces(await createCityMap(presentation.root, CITY, MODELS, undefined, { library }), CITY);
    const made = Object.assign(await createOnMap(map, { presentation }), { modeClass: WALK, preferences });
    // `PlayerView` takes the world as an argument, so the view can only be attached in a second
    // step. `Object.assign` returns its target, which makes `made` and `world` the same object.
    const world: PlayedWorld = Object.assign(made, { view: new PlayerView(made) });
    startWalk(world);
    world.state = 'play';
    // Comes after the map is built because it needs the map's chunks.
    applyGraphics(stage, preferences, map.chunks);
    return new LiveCity({ stage, presentation, world, hands: createViewmodel(stage.camera) });
  }

  private constructor(game: LiveCity['game']) {
    this.game = game;
  }

  get world(): PlayedWorld {
    return this.game.world;
  }
  get stage(): Stage {
    return this.game.stage;
  }

  /** Puts the player where they see something, from their feet. */
  stand(x: number, z: number, towards: V): Character {
    const { player } = this.world;
    if (!player) throw new Error('Nobody plays');
    // Move first, then turn: the direction to a point depends on where the player stands.
    player.placeOnGround(this.ground(x, z));
    player.faceToward(towards);
    return player;
  }

  /** Somebody in clothes of their own; the same number always gives the same ones. */
  add(x: number, z: number, yaw: number, seed: number): Character {
    const person = this.world.addCharacter({ team: 'neutral', shirt: 0x6c7d8a });
    // Each person gets a fresh generator, so the clothes depend on `seed` alone and not on who was
    // added before.
    for (const item of rollOutfit(OUTFITS.civilian, mulberry32(seed))) person.inv.add(item);
    person.placeOnGround(this.ground(x, z));
    person.yaw = yaw;
    return person;
  }

  /** People who stand around a place, each doing something. */
  gather(count: number, { x, z }: V, within = 7): Character[] {
    // The fixed seed repeats the same arrangement on every call with the same arguments. Each
    // person takes three draws in order, angle, distance and yaw, so a further draw in between
    // would move everybody after it.
    const random = mulberry32(7);
    return Array.from({ length: count }, (_, n) => {
      const angle = random() * Math.PI * 2;
      // Between 1 and `within` metres from the centre, which itself stays free. With the default
      // of 7, a draw of 0.5 gives 4 m.
      const away = 1 + random() * (within - 1);
      const person = this.add(
        x + Math.sin(angle) * away,
        z + Math.cos(angle) * away,
        random() * Math.PI * 2,
        n,
      );
      // Goes round the list: persons 0 to 3 get chat, phone, look and nothing, and person 4 chats
      // again.
      person.activity = ACTIVITIES[n % ACTIVITIES.length];
      return person;
    });
  }

  ground(x: number, z: number, up = 0): V {
    return new V(x, this.world.groundHeight(x, z) + up, z);
  }

  /**
   * Brings the picture up to date without simulating; only `pass` moves the simulation on. The
   * world is presented before the view is synced.
   */
  show(dt = STEP): void {
    this.world.present(dt);
    syncView(this.game as GameWindow, dt);
  }

  pass(seconds: number): void {
    // Rounds to whole steps: 0.5 s makes 30, and less than half a step makes none. Each step is
    // also presented, so whatever `show` advances keeps pace with the simulation.
    for (let n = Math.round(seconds / STEP); n > 0; n--) {
      this.world.simulate(STEP);
      this.show();
    }
  }

  draw(): void {
    this.stage.render();
    this.stage.render();
    const { calls, triangles } = this.stage.renderer.info.render;
    // A warning because `main.ts` passes only console messages of that type on to the terminal.
    console.warn(`${calls} draw calls, ${triangles} triangles`);
  }

  /**
   * The stage goes last, since the hands were made with its camera and the presentation was built
   * on it.
   */
  dispose(): void {
    this.game.hands.dispose();
    this.world.dispose();
    this.stage.dispose();
  }
}
