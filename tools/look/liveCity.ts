// The city that ships with the program with people in it, drawn by its own presentation.
import { BrowserPresentation } from '#client/presentation/browserPresentation.ts';
import { createStage } from '#client/rendering/createStage.ts';
import type { Stage } from '#client/rendering/stage.ts';
import { type GraphicsPreset, graphicsValues } from '#client/settings/graphicsSettings.ts';
import { MODELS } from '#content/stock/models.ts';
import { OUTFITS } from '#content/stock/outfits.ts';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { createOnMap } from '#game/world/createWorld.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characters/character.ts';
import { rollOutfit } from '#simulation/inventory/dressing.ts';
import { createCityMap } from '#simulation/map/city/cityMap.ts';
import { addPlaces } from '#simulation/map/places.ts';
import { CITY, cityLibrary } from './city.ts';

const STEP = 1 / 60;
const SUBMERGED = 0.02;

export class LiveCity {
  readonly stage: Stage;
  readonly world: World;
  readonly presentation: BrowserPresentation;

  static async open(canvas: HTMLCanvasElement, preset: GraphicsPreset = 'medium'): Promise<LiveCity> {
    const stage = createStage(canvas, graphicsValues({ graphicsPreset: preset }));
    const presentation = new BrowserPresentation(stage);
    const library = await cityLibrary();
    const map = addPlaces(await createCityMap(presentation.root, CITY, MODELS, undefined, { library }), CITY);
    const world = await createOnMap(map, { presentation });
    world.state = 'play';
    return new LiveCity(stage, world, presentation);
  }

  private constructor(stage: Stage, world: World, presentation: BrowserPresentation) {
    this.stage = stage;
    this.world = world;
    this.presentation = presentation;
  }

  /** Somebody in clothes of their own; the same number always gives the same ones. */
  add(x: number, z: number, yaw: number, seed: number): Character {
    const person = this.world.addCharacter({ team: 'neutral', shirt: 0x6c7d8a });
    for (const item of rollOutfit(OUTFITS.civilian, mulberry32(seed))) person.inv.add(item);
    person.placeOnGround(new V(x, this.world.groundHeight(x, z), z));
    person.yaw = yaw;
    return person;
  }

  look(from: V, to: V): void {
    this.stage.camera.position.copy(from);
    this.stage.camera.lookAt(to);
  }

  /** What the window does for each picture, except for drawing it. */
  step(dt = STEP): void {
    this.world.update(dt);
    this.follow();
  }

  follow(): void {
    const { stage, world, presentation } = this;
    const { position } = stage.camera;
    stage.setUnderwater(position.y < world.waveHeight(position.x, position.z) - SUBMERGED);
    stage.followSun(position);
    presentation.ocean.update(position.x, position.z);
  }

  pass(seconds: number): void {
    for (let n = Math.round(seconds / STEP); n > 0; n--) this.step();
  }

  draw(): void {
    this.stage.render();
    this.stage.render();
    const { calls, triangles } = this.stage.renderer.info.render;
    console.warn(`${calls} draw calls, ${triangles} triangles`);
  }
}
