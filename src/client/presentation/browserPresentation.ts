import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import type { BoatType } from '#content/stock/boats.ts';
import { vehicleRig } from '#content/stock/vehicleRigNodes.ts';
import type { StockVehicleKind } from '#content/stock/vehicleTypes.ts';
import { Disposal } from '#core/disposal.ts';
import { HeadlessPresentation } from '#game/presentation/headlessPresentation.ts';
import type { BoatModel, Presentation, SpawnMenu, VehicleModel } from '#game/presentation/presentation.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import { Group } from '#scene/three.ts';
import type { Person } from '#simulation/characters/person.ts';
import { Effects } from '../effects/effects.ts';
import { Smoke } from '../effects/smoke.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { proceduralBodyModel } from '../models/characters/creatureBody.ts';
import { makeCharacterModel } from '../models/characters/makeCharacterModel.ts';
import { pose } from '../models/characters/pose.ts';
import { createOcean, type Ocean } from '../rendering/ocean.ts';
import type { Stage } from '../rendering/stage.ts';
import { cullChunks } from './chunkCulling.ts';
import type { DrawnWorld } from './drawnWorld.ts';
import { People } from './people.ts';
import { hideFarPiles } from './piles.ts';
import { modelOf } from './placeBody.ts';
import { WorldVisuals } from './visuals/worldVisuals.ts';
import { WorldLight } from './worldLight.ts';

const CULL_SECONDS = 0.3;
const SHADOW_SECONDS = 0.25;

/** Draws a world on a stage. All that it shows hangs on one node, and goes with it. */
export class BrowserPresentation extends WorldVisuals implements Presentation {
  readonly headless = false;
  readonly stage: Stage;
  readonly root: Group;
  readonly ocean: Ocean;
  /** How bodies hold their limbs that don't move by themselves. */
  readonly pose = pose;
  readonly #owned = new Disposal();
  readonly #people: People;
  readonly #newLooks = new Set<Person>();
  #light: WorldLight | undefined;
  #smoke: Smoke | undefined;
  #effects: Effects | undefined;
  /** Nobody looks like the one before. */
  #born = 0;

  constructor(stage: Stage) {
    const root = new Group();
    super(root);
    root.name = 'world';
    stage.scene.add(root);
    this.stage = stage;
    this.root = root;
    // The map is drawn below it too.
    this.#owned.add(() => releaseVisual(root, { textures: true }));
    this.#owned.add(() => root.removeFromParent());
    this.#owned.add(() => super.dispose());
    this.ocean = this.#owned.own(createOcean(root));
    this.#people = new People(stage.camera.position);
  }

  node(): Group {
    return new Group();
  }

  character(shirt: number, gear: readonly string[], modelId: string, body: BodyDefinition): CharacterModel {
    return body.visual
      ? proceduralBodyModel(body.visual)
      : makeCharacterModel(shirt, gear, modelId, this.#born++);
  }

  effects(): Effects {
    this.#effects = this.#owned.own(new Effects(this.root));
    return this.#effects;
  }

  // Nothing of these is drawn yet: worlds get their bare frames.
  vehicle(kind: StockVehicleKind): VehicleModel {
    return vehicleRig(kind, () => new Group());
  }
  boat({ seats }: BoatType): BoatModel {
    return { group: new Group(), seatMeshes: seats.map(() => []) };
  }
  spawnMenu(): SpawnMenu {
    return new HeadlessPresentation().spawnMenu();
  }

  init(world: DrawnWorld): void {
    const { map } = world;
    const geometry = { chunks: map.chunks, bounds: map.bounds };
    this.stage.mapGeometry = geometry;
    this.#owned.add(() => {
      if (this.stage.mapGeometry === geometry) this.stage.mapGeometry = undefined;
    });
    this.ocean.setVisible(map.ocean !== false);
    this.ocean.setSeabed(map.heightAt);
    if (this.#effects) this.#effects.water = (x, z) => world.waveHeight(x, z);
    this.#light = this.#owned.own(new WorldLight(this.stage, map.lamps));
    this.#smoke = this.#owned.own(new Smoke(this.root));
  }

  lookChanged(person: Person): void {
    this.#newLooks.add(person);
  }

  updateCharacter(person: Person, dt = 0): void {
    this.#people.pose(person, dt);
  }

  update(world: DrawnWorld, dt: number): void {
    this.#dress();
    for (const person of world.characters) {
      try {
        person.updateModel(dt);
      } catch (failure) {
        world.guard.report('The body of a character', failure);
      }
    }
    if (this.#smoke && world.smoke) {
      this.#smoke.clouds = world.smoke.clouds;
      this.#smoke.updateVisuals();
    }
    this.#light?.follow(world.daylight, world.lighting.value, dt);
    world.pickups.present();
    world.effects.update(dt);
    this.updateShadows(world, dt);
    this.cullChunks(world, dt);
  }

  /** Now and then: who is drawn, and who casts a shadow. */
  updateShadows(world: DrawnWorld, dt: number): void {
    world.shadowT -= dt;
    if (world.shadowT > 0) return;
    world.shadowT = SHADOW_SECONDS;
    const { shadowQuality, characterShadowDistance } = this.stage.graphics;
    this.#people.sort(world.characters, shadowQuality === 'off' ? 0 : characterShadowDistance);
    hideFarPiles(world.pickups.list, this.stage.camera.position);
  }

  /** Now and then: which parts of the map are in sight. */
  cullChunks(world: DrawnWorld, dt: number): void {
    world.cullT -= dt;
    if (world.cullT > 0) return;
    world.cullT = CULL_SECONDS;
    // The air's own fog: who comes up from under water finds the city where it was.
    const { camera, air } = this.stage;
    cullChunks(world.map.chunks, camera.position, air.far);
  }

  override dispose(): void {
    this.#owned.dispose();
  }

  #dress(): void {
    for (const person of this.#newLooks) {
      if (!person.removed) modelOf(person).setLook(person.inv.look({ teamColor: person.teamColor }));
    }
    this.#newLooks.clear();
  }
}
