// The bundled city with characters in it, built from the sources in a page.
import { createViewmodel } from '#client/camera/heldItem/heldItemView.ts';
import { PlayerView } from '#client/camera/playerView.ts';
import { BrowserPresentation } from '#client/presentation/browserPresentation.ts';
import { applyGraphics } from '#client/rendering/applyGraphics.ts';
import { createStage } from '#client/rendering/createStage.ts';
import type { Stage } from '#client/rendering/stage.ts';
import { clientValues } from '#client/settings/clientPreferences.ts';
import { followPlayer, type ViewedWorld } from '#client/window/frame/syncView.ts';
import { MODELS } from '#content/stock/models.ts';
import { OUTFITS } from '#content/stock/outfits.ts';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { createOnMap } from '#game/createWorld.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { rollOutfit } from '#simulation/inventory/dressing.ts';
import { createCityMap } from '#simulation/map/city/cityMap.ts';
import { addPlaces } from '#simulation/map/places.ts';
import { CITY, cityLibrary } from '../browser/cityAssets.ts';
import { startWalk, WALK } from './freeWalk.ts';

const STEP_SECONDS = 1 / 60;
const ACTIVITIES = ['chat', 'phone', 'look', undefined] as const;

export class LiveCity {
  readonly game: ViewedWorld;

  /** Starts a free walk at medium quality. */
  static async open(canvas: HTMLCanvasElement): Promise<LiveCity> {
    const preferences = clientValues({ graphicsPreset: 'medium' });
    const stage = createStage(canvas, preferences);
    const presentation = new BrowserPresentation(stage);
    const library = await cityLibrary();
    const map = addPlaces(await createCityMap(presentation.root, CITY, MODELS, undefined, { library }), CITY);
    const made = Object.assign(await createOnMap(map, { presentation }), { modeClass: WALK, preferences });
    const world = Object.assign(made, { view: new PlayerView(made) });
    startWalk(world);
    world.state = 'play';
    applyGraphics(stage, preferences, map.chunks);
    return new LiveCity({ stage, presentation, world, hands: createViewmodel(stage.camera) });
  }

  private constructor(game: LiveCity['game']) {
    this.game = game;
  }

  get world(): ViewedWorld['world'] {
    return this.game.world;
  }
  get stage(): Stage {
    return this.game.stage;
  }

  /** Places the player on the ground, facing a point. */
  placePlayer(x: number, z: number, towards: V): Character {
    const { player } = this.world;
    if (!player) throw new Error('There is no player');
    player.placeOnGround(this.ground(x, z));
    player.faceToward(towards);
    return player;
  }

  /** Adds a character whose outfit depends only on `seed`. */
  add(x: number, z: number, yaw: number, seed: number): Character {
    const character = this.world.addCharacter({ team: 'neutral', shirt: 0x6c7d8a });
    for (const item of rollOutfit(OUTFITS.civilian, mulberry32(seed))) character.inv.add(item);
    character.placeOnGround(this.ground(x, z));
    character.yaw = yaw;
    return character;
  }

  /** Adds idle characters around a position. */
  addCrowd(count: number, { x, z }: V, within = 7): Character[] {
    const random = mulberry32(7);
    return Array.from({ length: count }, (_, n) => {
      const angle = random() * Math.PI * 2;
      const away = 1 + random() * (within - 1);
      const character = this.add(
        x + Math.sin(angle) * away,
        z + Math.cos(angle) * away,
        random() * Math.PI * 2,
        n,
      );
      character.activity = ACTIVITIES[n % ACTIVITIES.length];
      return character;
    });
  }

  ground(x: number, z: number, up = 0): V {
    return new V(x, this.world.groundHeight(x, z) + up, z);
  }

  show(dt = STEP_SECONDS): void {
    this.world.present(dt);
    followPlayer(this.game, dt, {});
  }
}
