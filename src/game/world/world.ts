import { ObjectDefinitions } from '#content/definitions/objects/objectDefinitions.ts';
import { AssemblyDefinitions } from '#content/documents/assemblyDefinitions.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { DayClock } from '#content/stock/dayClock.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { MATCH } from '#content/stock/match.ts';
import type { ParticleKind } from '#content/stock/particleKind.ts';
import type { Bounds } from '#core/bounds.ts';
import { type CleanUp, runAll } from '#core/disposal.ts';
import { Events } from '#core/events.ts';
import { Guard } from '#core/guard.ts';
import { mulberry32 } from '#core/random.ts';
import { requireAuthority } from '#core/serverAuthority.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import type { ReplicationSource } from '#game/replication/replicationSource.ts';
import { ObjectModelLibrary } from '#scene/objectModelLibrary.ts';
import type { Object3D } from '#scene/three.ts';
import { ReplicationState } from '#session/replication/replicationState.ts';
import { callMode } from '#simulation/callMode.ts';
import { Character, type CharacterOptions } from '#simulation/characterEntity/character.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import type { PushLimit } from '#simulation/characters/characterWorld.ts';
import type { HurtInfo } from '#simulation/characters/damageInfo.ts';
import type { CombatWorld } from '#simulation/combat/combatWorld.ts';
import { Abilities } from '#simulation/combat/healing/abilities.ts';
import { Healing } from '#simulation/combat/healing/healing.ts';
import { type Explosion, explode } from '#simulation/combat/ordnance/explode.ts';
import { Ordnance } from '#simulation/combat/ordnance/ordnance.ts';
import { Projectiles } from '#simulation/combat/projectiles/projectiles.ts';
import { Stealth } from '#simulation/combat/stealth/stealth.ts';
import { Corpses } from '#simulation/corpses/corpses.ts';
import type { CorpseWorld } from '#simulation/corpses/corpseWorld.ts';
import { DoorSystem } from '#simulation/doors/doorSystem.ts';
import type { DoorWorld } from '#simulation/doors/doorWorld.ts';
import { emitGuarded } from '#simulation/emitGuarded.ts';
import { feetOf, type Standing } from '#simulation/inventory/feet.ts';
import { Pickups } from '#simulation/inventory/pickups/pickups.ts';
import type { PickupWorld } from '#simulation/inventory/pickups/pickupWorld.ts';
import type { InventoryService } from '#simulation/inventory/service/inventoryService.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { DocumentMapDefinition } from '#simulation/map/document/documentMapDefinition.ts';
import type { NavGrid } from '#simulation/navigation/navGrid.ts';
import { type Navigation, PathService } from '#simulation/navigation/pathService.ts';
import { ObjectSystem } from '#simulation/objects/objectSystem.ts';
import type { ObjectWorld } from '#simulation/objects/state/objectWorld.ts';
import type { Physics } from '#simulation/physics/physics.ts';
import type { PhysicsWorld } from '#simulation/physics/physicsWorld.ts';
import type { Rope } from '#simulation/physics/rope.ts';
import { IntentController } from '#simulation/playerInput/intentController.ts';
import { hitscan, type SeenTargets, type ShotHit } from '#simulation/rays/hitscan.ts';
import { lineOfSight } from '#simulation/rays/lineOfSight.ts';
import { MapRays } from '#simulation/rays/mapRays.ts';
import { SmokeField } from '#simulation/smoke/smokeField.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { BoatColors, VehicleWorld } from '#simulation/vehicles/base/vehicleState.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import { DynamicVehicles } from '#simulation/vehicles/dynamics/dynamicVehicles.ts';
import { VehicleRegistry } from '#simulation/vehicles/registry/vehicleRegistry.ts';
import type { Actor, StaticHit } from '#simulation/world.ts';
import { HeadlessPresentation } from '../presentation/headlessPresentation.ts';
import type { Effects, Presentation } from '../presentation/presentation.ts';
import { installBuiltinState } from '../replication/builtinState.ts';
import { characterDied, characterHurt, characterShot } from './characterHooks.ts';
import type { ChatWorld, WorldChat } from './chat/chatForWorld.ts';
import { Factions } from './factions/factions.ts';
import { LightingEnvironment } from './lightingEnvironment.ts';
import type { Participant, ParticipantInfo } from './participant.ts';
import { type BodyNavigation, navigationFor } from './queries/bodyNavigation.ts';
import { teamNear, worldPos } from './queries/characterLocation.ts';
import { groundHeight, isDeepWater, landingHeight, SKIN, waterHeight } from './queries/ground.ts';
import { hasHeadroom } from './queries/headroom.ts';
import { looseHeight } from './queries/looseGround.ts';
import { pushCircle, pushOut, pushOutOfVehicles, vehicleAt } from './queries/pushOut.ts';
import { isSmallPlatform, snapSpots } from './queries/snapSpots.ts';
import { softAt, solidAt } from './queries/solidity.ts';
import { clearRound } from './rounds/clearRound.ts';
import type { ModeRules } from './rounds/modeClass.ts';
import { commandFrom, type RemoteAuthority, type Status, statusFor } from './rounds/playerRequests.ts';
import { decideRound } from './rounds/roundEnd.ts';
import { type Modes, type RoundWorld, startRound } from './rounds/rounds.ts';
import type { RoundOptions, RoundResult } from './rounds/runningMode.ts';
import {
  join,
  leave,
  loseConnection,
  participantOf,
  possess,
  release,
  type SessionEvents,
} from './rounds/session.ts';
import type { Controller } from './step/controller.ts';
import { removeCharacters } from './step/removeCharacters.ts';
import type { WorldState } from './step/stepHooks.ts';
import { stepWorld } from './step/worldStep.ts';
import { addBoat, addVehicle } from './vehicles.ts';
import type { WorldEvents, WorldMode } from './worldEvents.ts';
import type { WorldPackages } from './worldPackages.ts';

/** Search radius of `openSpot`, in metres. */
const OPEN_SPOT_RADIUS = 8;
/** In metres. Beside an aircraft, a new character would otherwise be too far away for `vehicles.enter`. */
const MAX_SPAWN_RADIUS = 3.5;

const feet = new V();

export interface WorldOptions {
  /** Defaults to headless. The world disposes it. */
  readonly presentation?: Presentation;
  readonly guard?: Guard;
  /** Seeds `random`: the same seed and inputs give the same world. Defaults to a random seed. */
  readonly seed?: number;
  /** Budgets path searches in nodes per step instead of milliseconds, so that a run repeats on any machine. */
  readonly pathBudgetNodes?: number;
}

/**
 * The whole simulation of one map: its entities and the systems that update them. The host calls `simulate` to step it
 * and `present` to render it. Entity lists are only appended to or replaced, so they can change during iteration.
 */
export class World
  implements
    ChatWorld,
    CombatWorld,
    CorpseWorld,
    DoorWorld,
    ObjectWorld,
    PhysicsWorld,
    PickupWorld,
    VehicleWorld,
    RoundWorld,
    ReplicationSource
{
  readonly presentation: Presentation;
  readonly scene: Object3D;
  readonly events = new Events<WorldEvents>();
  readonly guard: Guard;
  readonly random: () => number;
  readonly map: BuiltMap;
  readonly lighting: LightingEnvironment;
  /** Navigation for humans, and for tanks. */
  readonly nav: NavGrid;
  readonly paths: PathService;
  readonly tankNav: NavGrid;
  readonly tankPaths: PathService;
  /** Navigation for other body types, by body id: built lazily and kept until the round ends. */
  readonly bodyNavigation = new Map<string, BodyNavigation>();
  readonly bounds: Bounds;
  readonly rays: MapRays;
  /** Seconds until the presentation's next culling pass for map parts, and for shadow casters. */
  cullT = 0;
  shadowT = 0;
  readonly effects: Effects;
  readonly pickups: Pickups;
  readonly projectiles: Projectiles = new Projectiles(this);
  readonly ordnance: Ordnance = new Ordnance(this);
  readonly smoke: SmokeField = new SmokeField(this);
  readonly stealth: Stealth = new Stealth(this);
  readonly healing: Healing = new Healing(this);
  readonly abilities: Abilities = new Abilities(this);
  readonly corpses: Corpses = new Corpses(this);
  readonly factions: Factions;
  readonly daylight = new DayClock();
  /** Undefined until physics has started, and if it can't start. */
  physics: Physics | undefined;
  readonly doors: DoorSystem;
  readonly objectDefinitions = new ObjectDefinitions();
  /** The object models registered by packages. */
  readonly objectModels = new ObjectModelLibrary();
  readonly assemblyDefinitions = new AssemblyDefinitions();
  readonly vehicleDefinitions: VehicleRegistry;
  readonly objects: ObjectSystem;
  readonly replication: ReplicationState<ReplicationSource, Character>;

  vehicles: readonly Vehicle[] = [];
  boats: readonly Boat[] = [];
  /** As of the last step. */
  ropes: readonly Rope[] = [];
  characters: readonly Character[] = [];
  controllers: readonly Controller[] = [];

  /** Simulated seconds and step count. Neither advances while paused. */
  time = 0;
  tick = 0;
  state: WorldState = 'menu';
  /** A disposed world can't be stepped. */
  disposed = false;
  /** In join order. */
  participants: readonly Participant[] = [];
  /** Those who left or lost the connection in this round, and for whom the mode keeps what is theirs. */
  readonly absent = new Set<Participant>();
  nextParticipantId = 1;
  /** The participant whose view this machine renders. */
  viewer: Participant | undefined;
  /** Set while this world only shows a server's round. */
  remote: RemoteAuthority | undefined;
  /** True on a dedicated server, which has no local player. */
  dedicated = false;
  /** Creates the local input controller. Without it, all players are driven by remote intents. */
  drivePlayer: ((character: Character) => Controller) | undefined;
  /** Set by a server: where an attacker's player sees the others, if not where they are. */
  seenBy: ((attacker: CharacterState) => SeenTargets | undefined) | undefined;
  /** Set to 1 when the viewer is hurt; decays to 0. */
  hurtFlash = 0;
  /** Run when the round is cleared, whatever the mode's own `dispose` does. */
  readonly modeCleanUps: CleanUp[] = [];
  /** Whether allies can damage each other. */
  friendlyFire: boolean = MATCH.friendlyFire;
  /** The modes that are playable in this world, by id. */
  modes: Modes<World> = {};
  /** Set by `createWorld` right after construction. */
  packages!: WorldPackages;
  mode: WorldMode | undefined;
  modeId: string | undefined;
  modeClass: ModeRules | undefined;
  /** True during round setup, which spawns all participants when it finishes. */
  settingUp = false;
  inventoryService: InventoryService | undefined;
  chat: WorldChat | undefined;
  result: RoundResult | null = null;
  winner: unknown = null;
  endTimer = -1;
  onEnd: (result: RoundResult, winner: unknown) => void = () => {};
  resetView: () => void = () => {};
  onProvoked: (character: Character, attacker: Actor) => void = () => {};
  /** Called when a player tries to pick up a pile of which nothing fits into the inventory. */
  onNoRoom: ((character: Actor) => void) | undefined;
  #members = new Set<unknown>();
  #counted: readonly Character[] = [];

  /** Initialization order matters: a system may use those created before it. */
  constructor(map: BuiltMap, nav: NavGrid, tankNav: NavGrid, options: WorldOptions = {}) {
    const { guard = new Guard(), seed = Math.random() * 2 ** 32, pathBudgetNodes: budgetNodes } = options;
    const presentation: Presentation = options.presentation ?? new HeadlessPresentation();
    const { mapDocument } = map.def as Partial<DocumentMapDefinition>;
    this.presentation = presentation;
    this.scene = presentation.root;
    this.guard = guard;
    this.vehicleDefinitions = new VehicleRegistry({ headless: presentation.headless });
    this.random = mulberry32(seed);
    this.map = map;
    this.lighting = new LightingEnvironment(mapDocument?.data.atmosphere);
    this.nav = nav;
    this.paths = new PathService(nav, { budgetNodes });
    this.tankNav = tankNav;
    this.tankPaths = new PathService(tankNav, { budgetMs: 1, budgetNodes });
    this.bounds = map.bounds;
    this.rays = new MapRays(map);
    snapSpots(map, nav);
    this.effects = presentation.effects(this);
    this.effects.floor = map.heightAt;
    this.pickups = new Pickups(this);
    this.factions = new Factions(this);
    presentation.init?.(this);
    this.doors = new DoorSystem(this);
    this.objects = new ObjectSystem(this);
    this.replication = new ReplicationState<ReplicationSource, Character>(this);
    installBuiltinState(this);
  }

  get playing(): boolean {
    return this.state === 'play';
  }

  /** The local viewer's character. */
  get player(): Character | undefined {
    return this.viewer?.character;
  }

  /** The controller of the local viewer's character. */
  get playerController(): Controller | undefined {
    return this.viewer?.controller;
  }

  /** An item's definition; undefined for an unknown id. */
  itemDef(id: string): ItemDefinition | undefined {
    return ITEMS[id];
  }

  /** The living player characters. */
  get observers(): Character[] {
    return this.characters.filter(({ alive, isPlayer }) => alive && isPlayer);
  }

  /** Advances the simulation by `dt` seconds, at most 0.1. */
  simulate(dt: number): void {
    stepWorld(this, dt);
  }

  /** Renders the current state. */
  present(dt = 0): void {
    this.presentation.update(this, dt);
  }

  update(dt: number): void {
    this.simulate(dt);
    this.present(dt);
  }

  addCharacter(options: CharacterOptions): Character {
    requireAuthority(this, 'Characters');
    const character = new Character(this, options);
    this.characters = [...this.characters, character];
    this.replication.track('character', character);
    return character;
  }

  /** Adds a vehicle of any registered type; a boat type gives a boat. The colour is 0xRRGGBB. */
  addVehicle(typeId: string, team: string, teamColor: number, pos: V, heading = 0): Vehicle | Boat {
    requireAuthority(this, 'Vehicles');
    return addVehicle(this, typeId, team, teamColor, pos, heading);
  }

  addBoat(typeId: string, colors: BoatColors, x: number, z: number, heading = 0): Boat {
    requireAuthority(this, 'Boats');
    return addBoat(this, typeId, colors, x, z, heading);
  }

  /** Called by the physics when it starts. */
  createVehicleBodies(physics: DynamicVehicles['physics']): DynamicVehicles {
    return new DynamicVehicles(physics);
  }

  removeCharacter(character: Character): void {
    if (this.hasCharacter(character)) removeCharacters(this, new Set([character]));
  }

  hasCharacter(character: object | undefined): boolean {
    const { characters } = this;
    if (this.#counted !== characters || this.#members.size !== characters.length) {
      this.#counted = characters;
      this.#members = new Set(characters);
    }
    return this.#members.has(character);
  }

  /** Replaces the current round with a new one; throws if it can't start. */
  reset(options: RoundOptions = {}): void {
    startRound<World>(this, this.modes, options);
  }
  /** Removes all round state. Participants stay, without characters. */
  clearRound(): void {
    clearRound(this);
  }
  /** Decides the round, unless it is already decided. It ends after a short delay. */
  endMatch(result: RoundResult, winner: unknown = null): void {
    decideRound(this, result, winner);
  }
  /** The round's HUD data for a viewer. */
  status(viewer = this.viewer): Status {
    return this.remote ? this.remote.status() : statusFor(this, viewer);
  }
  /** The mode's forced target for an NPC. Null: no target; undefined: any enemy. */
  findTarget(character: Character): Character | null | undefined {
    return this.guard.run('The mode hook findTarget', () => this.mode?.findTarget?.(character), null);
  }
  /** Returns a package system running in this round. */
  system(id: string): object | undefined {
    return this.packages.system(id);
  }

  /** Dispatches a participant's command; throws if it is rejected. */
  commandFrom(participant: Participant, name: string, args: readonly unknown[] = []): unknown {
    return commandFrom(this, participant, name, args);
  }
  /** Dispatches a command from the local viewer. */
  command(name: string, ...args: readonly unknown[]): unknown {
    if (this.remote) return this.remote.command(name, args);
    if (!this.viewer) throw new Error('No local participant to run a command for');
    return this.commandFrom(this.viewer, name, args);
  }
  /** Asks the participant's client to open a screen. */
  openScreen(
    participant: Participant | undefined,
    screen: string,
    args: SessionEvents['screen']['args'] = {},
  ): void {
    if (participant) emitGuarded(this, 'screen', { participant, screen, args });
  }

  /** Adds a participant to the session. */
  join(who?: Participant | ParticipantInfo): Participant {
    return join(this, who);
  }
  leave(participant: Participant): void {
    leave(this, participant);
  }
  loseConnection(participant: Participant, hasLeft = false): void {
    loseConnection(this, participant, hasLeft);
  }
  /** Gives a participant control of a character. */
  possess(
    participant: Participant,
    character: Character,
    controller = this.controllerFor(participant, character),
  ): Character {
    return possess(this, participant, character, controller);
  }
  /** Detaches a participant from their character, which stays in the world. */
  release(participant: Participant): void {
    release(this, participant);
  }
  /** The participant controlling the character, if still in the session. */
  participantOf(character: Character | null | undefined): Participant | undefined {
    return participantOf(this, character);
  }
  controllerFor(participant: Participant | undefined, character: Character): Controller {
    return (participant?.local && this.drivePlayer?.(character)) || new IntentController(character, this);
  }
  /** Creates a controller for the character's participant, or else for the local viewer. */
  createPlayerController(character: Character): Controller {
    return this.controllerFor(this.participantOf(character) ?? this.viewer, character);
  }
  /** Gives the local player control of a character. */
  setPlayer(character: Character, controller?: Controller): Character {
    return this.possess(this.viewer ?? this.join({ name: 'You', local: true }), character, controller);
  }

  /** Releases all resources; every step runs even if one throws. The map stays usable for another world. */
  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    runAll(
      [
        () => this.clearRound(),
        () => this.physics?.dispose(),
        () => this.replication.dispose(),
        () => this.stealth.dispose(),
        () => this.rays.dispose(),
        () => this.vehicleDefinitions.dispose(),
        () => this.objectModels.dispose(),
        () => {
          if (this.map.doorSystem === this.doors) this.map.doorSystem = undefined;
        },
        () => this.presentation.dispose(),
      ],
      'The world was not disposed of cleanly',
    );
  }

  onShot(character: Character, gun = character.item.def): void {
    characterShot(this, character, gun);
  }
  onCharacterHurt(character: Character, attacker?: Actor, hit: Partial<HurtInfo> = {}): void {
    characterHurt(this, character, attacker, hit);
  }
  onCharacterDied(character: Character): void {
    characterDied(this, character);
  }
  onVehicleDestroyed(vehicle: Vehicle, attacker: Character | undefined): void {
    callMode(this, 'onVehicleDestroyed', vehicle, attacker);
  }
  explode(pos: V, explosion: Explosion): void {
    requireAuthority(this, 'Explosions');
    explode(this, pos, explosion);
  }

  /** The highest surface at the point that a character standing at height `fromY` can step onto. */
  groundHeight(x: number, z: number, fromY = Infinity): number {
    return groundHeight(this.map, x, z, fromY);
  }
  /** What carries a body that comes down from the height `fromY`: the ground, or the top of an obstacle or a loose thing. */
  landingHeight(x: number, z: number, fromY: number, topReach: number = SKIN): number {
    const height = landingHeight(this.map, x, z, fromY, topReach);
    return looseHeight(this, x, z, height, fromY + topReach);
  }
  /** The water surface height; −Infinity where there is no water. */
  waveHeight(x: number, z: number): number {
    return waterHeight(this.map, x, z, this.time);
  }
  isDeepWater(x: number, z: number): boolean {
    return isDeepWater(this.map, x, z);
  }
  /** The surface material of the solid containing the point, if any. */
  solidAt(point: V): ParticleKind | undefined {
    return solidAt(this.map, point);
  }
  /** The surface material of the platform or terrain containing the point, if any. */
  softAt(point: V): ParticleKind | undefined {
    return softAt(this.map, point);
  }
  /** Whether neither smoke nor static geometry lies between two points. */
  lineOfSight(from: V, to: V): boolean {
    return !this.smoke.blocks(from, to) && lineOfSight(this.rays, from, to);
  }
  /** Raycasts against static geometry; the direction must be a unit vector. */
  rayStatic(origin: V, direction: V, range: number): StaticHit | undefined {
    return this.rays.first(origin, direction, range);
  }
  /** Raycasts a shot against everything that it can hit; the direction must be a unit vector. */
  hitscan(origin: V, direction: V, range: number, shooter: Character): ShotHit<Character, Vehicle, Boat> {
    const seen = this.seenBy?.(shooter);
    const ray = seen?.ray(origin, direction) ?? { origin, direction };
    return hitscan(this, this.rays, ray.origin, ray.direction, range, shooter, seen);
  }
  /** Pushes an upright body out of all solids. */
  pushOut(
    pos: V,
    height: number = CHARACTER.height,
    radius: number = CHARACTER.radius,
    step?: number,
    limit?: PushLimit,
  ): void {
    pushOut(this, pos, height, radius, step, limit);
  }
  /** Pushes a body in the air out of vehicles, horizontally only. */
  pushOutOfVehicles(pos: V, limit?: PushLimit): void {
    pushOutOfVehicles(this, pos, limit);
  }
  /** The vehicle that would push a character out from there. */
  vehicleAt(pos: V): Vehicle | undefined {
    return vehicleAt(this.vehicles, pos);
  }
  /** Whether a body of that height fits at its current position. */
  canOccupyHeight(body: Standing & { readonly radius?: number }, height: number): boolean {
    return hasHeadroom(this, feetOf(body, feet), height, body.radius ?? CHARACTER.radius);
  }
  /** Pushes a vehicle's collision circle, spanning two heights, out of static geometry. */
  pushCircle(pos: V, radius: number, y0: number, y1: number, limit?: PushLimit): void {
    pushCircle(this.map, pos, radius, y0, y1, limit);
  }

  /** The boat and deck position on which a character falling at the point lands. */
  findLanding(point: V): { boat: Boat; spot: V } | undefined {
    for (const boat of this.boats) {
      const spot = boat.landingSpot(point);
      if (spot) return { boat, spot };
    }
    return undefined;
  }
  /** The nearest walkable position, or the point itself if there is none nearby or it is on a small platform. */
  openSpot(x: number, z: number, y = this.map.heightAt(x, z)): Vector3Like {
    const { nav } = this;
    const open = nav.forActor().nearestOpen(x, z, OPEN_SPOT_RADIUS, y);
    return open && !isSmallPlatform(this.map, nav, { x, y, z }, open) ? open : { x, y, z };
  }
  /** Where a new character stands: at the point, or if a vehicle is there, beside it, from where it can be boarded. */
  besideVehicle({ x, y, z }: Vector3Like): V {
    const point = new V(x, y, z);
    return this.vehicleAt(point)?.exitSpot(MAX_SPAWN_RADIUS) ?? point;
  }
  worldPos(character: Character): V {
    return worldPos(character);
  }
  /** The living teammates within a radius in metres, including the character itself. */
  teamNear(character: Character, radius: number): Character[] {
    return teamNear(this.characters, character, radius);
  }

  /** The navigation for a character's body type. */
  navigationFor({ body }: Pick<Character, 'body'>): Navigation {
    return navigationFor(this, body);
  }
  groundChanged(minX: number, minZ: number, maxX: number, maxZ: number): void {
    for (const { nav } of [this, { nav: this.tankNav }, ...this.bodyNavigation.values()]) {
      nav.groundChanged(minX, minZ, maxX, maxZ);
    }
  }
}
