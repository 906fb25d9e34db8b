import { createOcean, type Ocean } from '#client/rendering/water/ocean.ts';
import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import type { BoatType } from '#content/stock/boats.ts';
import { CHARACTER } from '#content/stock/character.ts';
import type { StockVehicleKind } from '#content/stock/vehicleTypes.ts';
import { Disposal } from '#core/disposal.ts';
import { V } from '#core/vector.ts';
import type { BoatModel, Presentation, SpawnMenu, VehicleModel } from '#game/presentation/presentation.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import { type BufferGeometry, Group, type Material, type Mesh, type Object3D } from '#scene/three.ts';
import { WorldGroup } from '#scene/worldGroup.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { emittersOf } from '#simulation/combat/weapons/emitters.ts';
import { gunPose, newGunPose } from '#simulation/combat/weapons/gunPose.ts';
import { emissionPose } from '#simulation/combat/weapons/traceWeapon.ts';
import type { RagdollEnv } from '#simulation/corpses/ragdoll.ts';
import { LAKE } from '#simulation/map/document/documentGround.ts';
import { Effects } from '../effects/effects.ts';
import { Smoke } from '../effects/smoke.ts';
import { muzzleReach } from '../models/attachments/muzzleReach.ts';
import { gunDrop } from '../models/characters/animation/gunHands.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { proceduralBodyModel } from '../models/characters/creatureBody.ts';
import { characterLibrary } from '../models/characters/library/characterLibrary.ts';
import { undressedCharacterModel } from '../models/characters/makeCharacterModel.ts';
import { pose } from '../models/characters/pose.ts';
import { joinPieces } from '../models/vehicles/joinPieces.ts';
import { oarsOf } from '../models/vehicles/oars.ts';
import { type BoatColors, rowboat } from '../models/vehicles/rowboat.ts';
import { BOAT_MODELS, VEHICLE_MODELS } from '../models/vehicles/vehicleModels.ts';
import { Ragdoll } from '../ragdoll/ragdoll.ts';
import type { MapGeometry, Stage } from '../rendering/stage.ts';
import { createSpawnMenu } from '../screens/spawnMenu/createSpawnMenu.ts';
import type { MenuWorld } from '../screens/spawnMenu/menuContent.ts';
import { BROWSER_VIEWS } from '../uiViews/browserViews.ts';
import { adaptFog } from './aerialFog.ts';
import { CharacterLod } from './characterLod.ts';
import { cullChunks, hideFarPiles } from './distanceCulling.ts';
import { modelOf } from './placeBody.ts';
import type { RenderedWorld } from './renderedWorld.ts';
import { RopeBatch } from './visuals/ropeBatch.ts';
import { WorldVisuals } from './visuals/worldVisuals.ts';
import { WorldLight } from './worldLight.ts';

const CULL_SECONDS = 0.3;
const SHADOW_SECONDS = 0.25;
const OPEN_SEA_FLOOR_METRES = -8;

/** How far the muzzle of a player on a server may be from where it is seen here. */
const SHOOTER_METRES = 0.5;

const viewerGun = newGunPose();

/** Metres by which the silencer of whoever fires at a point reaches beyond it. */
function reachAt(characters: readonly CharacterState[], at: V): number {
  let [reach, nearest] = [0, SHOOTER_METRES];
  for (const character of characters) {
    const beyond = character.inVehicle ? 0 : muzzleReach(character.item.def);
    if (beyond === 0) continue;
    const { muzzle, scale } = gunPose(character);
    const distance = muzzle.distanceTo(at);
    if (distance < nearest) [reach, nearest] = [beyond * scale, distance];
  }
  return reach;
}

/** Where the muzzle of whoever fires at a point is drawn: lower for low shoulders, but not in the viewer's own hands. */
function drawnMuzzle(characters: readonly CharacterState[], at: V): V {
  for (const character of characters) {
    const { inVehicle, isViewer, firingView, model } = character;
    const drop = gunDrop(character);
    if (drop === 0 || inVehicle || (isViewer && firingView === 'first')) continue;
    if (gunPose(character, 'third').muzzle.distanceTo(at) >= SHOOTER_METRES) continue;
    // Down along the body, which may lie.
    return new V().setFromMatrixColumn(model.group.matrixWorld, 1).multiplyScalar(-drop).add(at);
  }
  return at;
}

/** Keeps the viewer's muzzle flashes at the muzzles in first person. */
function followMuzzles(effects: Effects, characters: readonly CharacterState[]): void {
  const viewer = characters.find(({ isViewer }) => isViewer);
  const isShown = viewer?.alive && !viewer.inVehicle && viewer.firingView === 'first';
  const shooter = isShown && viewer.item.def.kind === 'gun' ? viewer : undefined;
  effects.ownMuzzles = shooter
    ? emittersOf(shooter.item.def).map((it) => emissionPose(shooter, it, viewerGun).muzzle.clone())
    : [];
  effects.ownAim = shooter?.aimT ?? 0;
}

/** Renders a world on a stage. Everything hangs under one root node and is disposed with it. */
export class BrowserPresentation extends WorldVisuals implements Presentation {
  readonly headless = false;
  readonly views = BROWSER_VIEWS;
  readonly stage: Stage;
  readonly root: Group;
  readonly ocean: Ocean;
  /** Procedural limb poses for bodies without their own animation. */
  readonly pose = pose;
  readonly #owned = new Disposal();
  readonly #characterLod: CharacterLod;
  readonly #ropes: RopeBatch;
  readonly #changedLooks = new Set<CharacterState>();
  #geometry: MapGeometry | undefined;
  #light: WorldLight | undefined;
  #smoke: Smoke | undefined;
  #effects: Effects | undefined;

  /** With `attached: false`, the stage shows nothing of it until `attach`. */
  constructor(stage: Stage, { attached = true } = {}) {
    const root = new WorldGroup();
    super(root);
    root.name = 'world';
    if (attached) stage.scene.add(root);
    this.stage = stage;
    this.root = root;
    // The map's meshes are under the root too.
    this.#owned.add(() => releaseVisual(root, { textures: true }));
    this.#owned.add(() => root.removeFromParent());
    this.#owned.add(() => super.dispose());
    this.ocean = this.#owned.own(createOcean(root));
    this.#ropes = this.#owned.own(new RopeBatch(root));
    this.#characterLod = new CharacterLod(stage.camera.position);
  }

  attach(): void {
    this.stage.scene.add(this.root);
    this.stage.mapGeometry = this.#geometry;
  }

  node(): Group {
    return new Group();
  }

  loadCharacters(onProgress?: (text: string) => void): Promise<void> {
    return characterLibrary.load(onProgress);
  }

  character(
    shirt: number,
    gear: readonly string[],
    modelId: string,
    body: BodyDefinition,
    variation?: number,
  ): CharacterModel {
    // `update` dresses it.
    return body.visual
      ? proceduralBodyModel(body.visual)
      : undressedCharacterModel(shirt, gear, modelId, variation);
  }

  ragdoll(model: CharacterModel, parent: Object3D, env: RagdollEnv): Ragdoll {
    return new Ragdoll(model, parent, env);
  }

  effects(): Effects {
    this.#effects = this.#owned.own(new Effects(this.root, this.stage.camera.position));
    return this.#effects;
  }

  vehicle(kind: StockVehicleKind, color: number): VehicleModel {
    return VEHICLE_MODELS[kind](color);
  }

  boat({ model }: BoatType, colors: BoatColors): BoatModel {
    const built = (BOAT_MODELS[model] ?? rowboat)(colors);
    joinPieces(built.group);
    return built;
  }

  spawnMenu({ world }: { readonly world: MenuWorld }): SpawnMenu {
    return createSpawnMenu(world);
  }

  init(world: RenderedWorld): void {
    const { map } = world;
    const geometry = { chunks: map.chunks, bounds: map.bounds };
    this.#geometry = geometry;
    if (this.root.parent) this.stage.mapGeometry = geometry;
    this.#owned.add(() => {
      if (this.stage.mapGeometry === geometry) this.stage.mapGeometry = undefined;
    });
    this.ocean.setVisible(map.ocean !== false);
    // All lakes share one material.
    const lake = map.chunks.find(({ name }) => name === LAKE) as Mesh<BufferGeometry, Material> | undefined;
    if (lake) this.ocean.hulls.cutOutOf(lake.material);
    this.showSeabed(map);
    if (this.#effects) {
      this.#effects.water = (x, z) => world.waveHeight(x, z);
      this.#effects.drawnMuzzle = (at) => drawnMuzzle(world.characters, at);
      this.#effects.muzzleReachAt = (at) => reachAt(world.characters, at);
    }
    this.#light = this.#owned.own(new WorldLight(this.stage, map.lamps));
    this.#smoke = this.#owned.own(new Smoke(this.root));
  }

  /** Colours the ocean by the map's depths. Without a coast, the sea beyond the bounds is open. */
  showSeabed({ heightAt, bounds, coastTriangles }: RenderedWorld['map']): void {
    const { minX, maxX, minZ, maxZ } = bounds;
    this.ocean.setSeabed((x, z) => {
      const height = heightAt(x, z);
      const isOutside = !coastTriangles && (x < minX || x > maxX || z < minZ || z > maxZ);
      return isOutside ? Math.min(height, OPEN_SEA_FLOOR_METRES) : height;
    }, bounds);
  }

  lookChanged(character: CharacterState): void {
    this.#changedLooks.add(character);
  }

  updateCharacter(character: CharacterState, dt = 0): void {
    this.#characterLod.pose(character, dt);
  }

  update(world: RenderedWorld, dt: number): void {
    this.#applyChangedLooks(world);
    for (const boat of world.boats) oarsOf(boat)?.update(boat, dt);
    for (const character of world.characters) {
      try {
        character.ragdoll?.update(dt);
        character.updateModel(dt);
      } catch (failure) {
        world.guard.report('The body of a character', failure);
      }
    }
    if (this.#smoke) {
      this.#smoke.clouds = world.smoke.clouds;
      this.#smoke.updateVisuals();
    }
    this.#light?.follow(world.daylight, world.lighting.value, dt);
    this.ocean.hulls.update(world.boats, this.stage.camera.position);
    world.pickups.present();
    // Ropes lie on what is below them, and don't step up onto the fence that they are tied to.
    this.#ropes.update(world.ropes, (x, z, fromY) => world.groundHeight(x, z, fromY - CHARACTER.stepUp));
    if (this.#effects) followMuzzles(this.#effects, world.characters);
    world.effects.update(dt);
    adaptFog(this.stage, world.map.heightAt);
    this.updateShadows(world, dt);
    this.cullChunks(world, dt);
  }

  /** Call it once the viewer's hands are in place, with where the barrels end that they hold. */
  followHands(muzzles: readonly V[]): void {
    this.#effects?.moveOwnFlashes(muzzles);
  }

  /** Periodically updates which characters are visible and cast shadows. */
  updateShadows(world: RenderedWorld, dt: number): void {
    world.shadowT -= dt;
    if (world.shadowT > 0) return;
    world.shadowT = SHADOW_SECONDS;
    const { shadowQuality, characterShadowDistance } = this.stage.graphics;
    this.#characterLod.updateVisibility(
      world.characters,
      shadowQuality === 'off' ? 0 : characterShadowDistance,
    );
    hideFarPiles(world.pickups.list, this.stage.camera.position);
  }

  /** Periodically culls map chunks by distance. */
  cullChunks(world: RenderedWorld, dt: number): void {
    world.cullT -= dt;
    if (world.cullT > 0) return;
    world.cullT = CULL_SECONDS;
    // Use the air's fog distance even under water, so that the city is there on surfacing.
    const { camera, air } = this.stage;
    cullChunks(world.map.chunks, camera.position, air.far * air.scale);
  }

  override dispose(): void {
    this.#owned.dispose();
  }

  #applyChangedLooks({ characters }: RenderedWorld): void {
    for (const character of characters) {
      // It has been dressed since its last step, or hasn't had one.
      if (character.lookDirty) this.#changedLooks.add(character);
      character.lookDirty = false;
    }
    for (const character of this.#changedLooks) {
      if (!character.removed)
        modelOf(character).setLook(character.inv.look({ teamColor: character.teamColor }));
    }
    this.#changedLooks.clear();
  }
}
