import { HUMAN_BODY } from '#content/definitions/bodyDefinition.ts';
import { ObjectDefinitions } from '#content/definitions/objectDefinitions.ts';
import { ObjectModelDefinitions } from '#content/definitions/objectModels.ts';
import { AssemblyDefinitions } from '#content/documents/assemblyDefinitions.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { DayClock } from '#content/stock/dayClock.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { MATCH } from '#content/stock/match.ts';
import { runAll } from '#core/disposal.ts';
import { Events } from '#core/events.ts';
import { Guard } from '#core/guard.ts';
import { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import { ReplicationState } from '#session/replication/replicationState.ts';
import { Character, type CharacterOptions } from '#simulation/characters/character.ts';
import type { CharacterWorld } from '#simulation/characters/characterWorld.ts';
import type { HurtInfo } from '#simulation/combat/damageInfo.ts';
import { IntentController } from '#simulation/controls/intentController.ts';
import { DoorSystem } from '#simulation/doors/doorSystem.ts';
import type { DoorWorld } from '#simulation/doors/doorWorld.ts';
import { feetOf, type Standing } from '#simulation/inventory/feet.ts';
import { Pickups } from '#simulation/inventory/pickups/pickups.ts';
import type { PickupWorld } from '#simulation/inventory/pickups/pickupWorld.ts';
import type { InventoryService } from '#simulation/inventory/service/inventoryService.ts';
import type { Bounds, BuiltMap } from '#simulation/map/builtMap.ts';
import type { DocumentMapDefinition } from '#simulation/map/document/documentMapDefinition.ts';
import type { NavGrid } from '#simulation/navigation/navGrid.ts';
import { PathService } from '#simulation/navigation/pathService.ts';
import { ObjectSystem } from '#simulation/objects/objectSystem.ts';
import type { ObjectWorld } from '#simulation/objects/objectWorld.ts';
import type { Physics } from '#simulation/physics/physics.ts';
import type { PhysicsWorld } from '#simulation/physics/physicsWorld.ts';
import { hitscan, type ShotHit } from '#simulation/rays/hitscan.ts';
import { lineOfSight } from '#simulation/rays/lineOfSight.ts';
import { MapRays } from '#simulation/rays/mapRays.ts';
import type { Actor, StaticHit } from '#simulation/world.ts';
import type { ChatWorld, WorldChat } from '../chat/chatForWorld.ts';
import { HeadlessPresentation } from '../presentation/headlessPresentation.ts';
import type { Effects, Presentation } from '../presentation/presentation.ts';
import { installBuiltinState } from '../replication/builtinState.ts';
import type { ToldWorld } from '../replication/toldWorld.ts';
import { type Ways, waysFor } from './bodyNavigation.ts';
import { characterDied, characterHurt, characterShot } from './characterHooks.ts';
import { removePeople } from './clearBodies.ts';
import { clearRound } from './clearRound.ts';
import type { Controller } from './controller.ts';
import type { Boat, Vehicle } from './craft.ts';
import { type Explosion, explode } from './explode.ts';
import { Factions } from './factions.ts';
import { groundHeight, isDeepWater, waterHeight } from './ground.ts';
import { hasHeadroom } from './headroom.ts';
import { LightingEnvironment } from './lightingEnvironment.ts';
import type { ModeRules } from './modeClass.ts';
import type { Participant, ParticipantInfo } from './participant.ts';
import { commandFrom, type Status, statusFor } from './playerRequests.ts';
import { pushCircle, pushOut } from './pushOut.ts';
import { decideRound } from './roundEnd.ts';
import { type Modes, type RoundWorld, startRound } from './rounds.ts';
import type { RoundOptions, RoundResult } from './runningMode.ts';
import { join, leave, participantOf, possess, release, type SessionEvents, tell } from './session.ts';
import { snapSpots } from './snapSpots.ts';
import { softAt, solidAt } from './solidity.ts';
import type { WorldState } from './stepHooks.ts';
import { teamNear, worldPos } from './whereabouts.ts';
import type { WorldEvents, WorldMode } from './worldEvents.ts';
import type { WorldPackages } from './worldPackages.ts';
import { stepWorld } from './worldStep.ts';

/** Metres. */
const OPEN_WITHIN = 8;

const feet = new V();

export interface WorldOptions {
  /** Nothing is drawn without one. The world disposes of it. */
  readonly presentation?: Presentation;
  readonly guard?: Guard;
}

/**
 * One map's whole simulation: everybody and everything on it, and the systems that move them. Whoever runs it steps it;
 * whoever shows it presents it. Lists of entities grow at their end or are replaced, so that a walk over one that is
 * under way goes on.
 */
export class World
  implements
    CharacterWorld,
    ChatWorld,
    DoorWorld,
    ObjectWorld,
    PhysicsWorld,
    PickupWorld,
    RoundWorld,
    ToldWorld
{
  readonly presentation: Presentation;
  readonly scene: Object3D;
  readonly events = new Events<WorldEvents>();
  readonly guard: Guard;
  readonly map: BuiltMap;
  readonly lighting: LightingEnvironment;
  /** Where people can walk, and where tanks can drive. */
  readonly nav: NavGrid;
  readonly paths: PathService;
  readonly tankNav: NavGrid;
  readonly tankPaths: PathService;
  /** The ways of other bodies, from when the first of them asked until the end of the round. */
  readonly bodyNavigation = new Map<string, Ways>();
  readonly bounds: Bounds;
  readonly rays: MapRays;
  /** Seconds until the presentation next looks which parts of the map, and whose shadows, are worth drawing. */
  cullT = 0;
  shadowT = 0;
  readonly effects: Effects;
  readonly pickups: Pickups;
  readonly factions: Factions;
  readonly daylight = new DayClock();
  /** Missing until it has started, and for good where it can't. */
  physics: Physics | undefined;
  readonly doors: DoorSystem;
  readonly objectDefinitions = new ObjectDefinitions();
  /** What packages brought along for objects to look like. */
  readonly objectModels = new ObjectModelDefinitions();
  readonly assemblyDefinitions = new AssemblyDefinitions();
  readonly objects: ObjectSystem;
  readonly replication: ReplicationState<ToldWorld, Character>;

  vehicles: readonly Vehicle[] = [];
  boats: readonly Boat[] = [];
  characters: readonly Character[] = [];
  controllers: readonly Controller[] = [];

  /** Simulated seconds, and steps taken. Both stand still while the world is paused. */
  time = 0;
  tick = 0;
  state: WorldState = 'menu';
  /** Retired: it takes no more steps. */
  disposed = false;
  /** Everybody who takes part, in the order in which they joined. */
  participants: readonly Participant[] = [];
  nextParticipantId = 1;
  /** Whom this machine draws the game for. */
  viewer: Participant | undefined;
  /** Nobody sits at this machine. */
  dedicated = false;
  /** How the devices of this machine drive a body. Without it, every body is driven by intents from elsewhere. */
  drivePlayer: ((character: Character) => Controller) | undefined;
  /** 1 when the viewer was hurt, down to 0. */
  hurtFlash = 0;
  /** Whether hits between friends count. */
  friendlyFire: boolean = MATCH.friendlyFire;
  /** The modes that can be played here, by their ids. */
  modes: Modes<World> = {};
  packages: WorldPackages | undefined;
  mode: WorldMode | undefined;
  modeId: string | undefined;
  modeClass: ModeRules | undefined;
  /** A round is being prepared, and gives everybody a body once it is. */
  settingUp = false;
  inventoryService: InventoryService | undefined;
  chat: WorldChat | undefined;
  result: RoundResult | null = null;
  winner: unknown = null;
  endTimer = -1;
  onEnd: (result: RoundResult, winner: unknown) => void = () => {};
  resetView: () => void = () => {};
  onProvoked: (character: Character, attacker: Actor) => void = () => {};
  #members = new Set<unknown>();
  #counted: readonly Character[] = [];

  /** The order of the members is that in which they are made: a system may use those before it. */
  constructor(map: BuiltMap, nav: NavGrid, tankNav: NavGrid, options: WorldOptions = {}) {
    const { guard = new Guard() } = options;
    const presentation: Presentation = options.presentation ?? new HeadlessPresentation();
    const { mapDocument } = map.def as Partial<DocumentMapDefinition>;
    this.presentation = presentation;
    this.scene = presentation.root;
    this.guard = guard;
    this.map = map;
    this.lighting = new LightingEnvironment(mapDocument?.data.atmosphere);
    this.nav = nav;
    this.paths = new PathService(nav);
    this.tankNav = tankNav;
    this.tankPaths = new PathService(tankNav, { budgetMs: 1 });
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
    this.replication = new ReplicationState<ToldWorld, Character>(this);
    installBuiltinState(this);
  }

  get playing(): boolean {
    return this.state === 'play';
  }

  /** The character of whoever this machine draws the game for. */
  get player(): Character | undefined {
    return this.viewer?.character;
  }

  /** What the tables say of an item; nothing of one that nobody knows. */
  itemDef(id: string): ItemDefinition | undefined {
    return ITEMS[id];
  }

  /** The living characters of players. */
  get observers(): Character[] {
    return this.characters.filter(({ alive, isPlayer }) => alive && isPlayer);
  }

  /** Lets `dt` seconds pass, 0.1 at most. */
  simulate(dt: number): void {
    stepWorld(this, dt);
  }

  /** Shows the world as it is now. */
  present(dt = 0): void {
    this.presentation.update(this, dt);
  }

  update(dt: number): void {
    this.simulate(dt);
    this.present(dt);
  }

  addCharacter(options: CharacterOptions): Character {
    const character = new Character(this, options);
    this.characters = [...this.characters, character];
    this.replication.track('character', character);
    return character;
  }

  removeCharacter(character: Character): void {
    if (this.hasCharacter(character)) removePeople(this, new Set([character]));
  }

  hasCharacter(character: object | undefined): boolean {
    const { characters } = this;
    if (this.#counted !== characters || this.#members.size !== characters.length) {
      this.#counted = characters;
      this.#members = new Set(characters);
    }
    return this.#members.has(character);
  }

  /** Starts a round, in place of the one that there is; throws why it can't. */
  reset(options: RoundOptions = {}): void {
    startRound<World>(this, this.modes, options);
  }
  /** Takes everything of a round out of the world. Who takes part stays, without a body. */
  clearRound(): void {
    clearRound(this);
  }
  /** Decides the round, if nobody has. It is over a moment later. */
  endMatch(result: RoundResult, winner: unknown = null): void {
    decideRound(this, result, winner);
  }
  /** What a viewer's screen shows of the round. */
  status(viewer = this.viewer): Status {
    return statusFor(this, viewer);
  }
  /** Whom the mode has a character of the game fight: nobody for null, and any enemy without an answer. */
  findTarget(character: Character): Character | null | undefined {
    return this.guard.run('The mode hook findTarget', () => this.mode?.findTarget?.(character), null);
  }
  /** A system of a package that runs in this round. */
  system(id: string): object | undefined {
    return this.packages?.system?.(id);
  }

  /** Does what a participant asks for; throws why it can't be done. */
  commandFrom(participant: Participant, name: string, args: readonly unknown[] = []): unknown {
    return commandFrom(this, participant, name, args);
  }
  /** The same for whoever sits at this machine. */
  command(name: string, ...args: readonly unknown[]): unknown {
    if (!this.viewer) throw new Error('No local participant to run a command for');
    return this.commandFrom(this.viewer, name, args);
  }
  /** Asks the participant's machine to open a screen. */
  openScreen(
    participant: Participant | undefined,
    screen: string,
    args: SessionEvents['screen']['args'] = {},
  ): void {
    if (participant) tell(this, 'screen', { participant, screen, args });
  }

  /** Lets somebody take part. */
  join(info?: ParticipantInfo): Participant {
    return join(this, info);
  }
  leave(participant: Participant): void {
    leave(this, participant);
  }
  /** Gives a participant a body. */
  possess(
    participant: Participant,
    character: Character,
    controller = this.controllerFor(participant, character),
  ): Character {
    return possess(this, participant, character, controller);
  }
  /** Takes a participant out of their body, which stays where it is. */
  release(participant: Participant): void {
    release(this, participant);
  }
  /** Who controls the character, if anybody does who takes part. */
  participantOf(character: Character): Participant | undefined {
    return participantOf(this, character);
  }
  controllerFor(participant: Participant | undefined, character: Character): Controller {
    return (participant?.local && this.drivePlayer?.(character)) || new IntentController(character, this);
  }
  /** The same for whoever is in the body, or else sits at this machine. */
  createPlayerController(character: Character): Controller {
    return this.controllerFor(this.participantOf(character) ?? this.viewer, character);
  }
  /** Gives whoever sits at this machine a body. */
  setPlayer(character: Character, controller?: Controller): Character {
    return this.possess(this.viewer ?? this.join({ name: 'You', local: true }), character, controller);
  }

  /** Gives everything back, to the end whatever fails. The map stays, for another world on it. */
  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    runAll(
      [
        () => this.clearRound(),
        () => this.physics?.dispose(),
        () => this.replication.dispose(),
        () => this.rays.dispose(),
        () => {
          if (this.map.doorSystem === this.doors) this.map.doorSystem = undefined;
        },
        () => this.presentation.dispose(),
      ],
      'The world was not disposed of cleanly',
    );
  }

  onShot(character: Character): void {
    characterShot(this, character);
  }
  onCharacterHurt(character: Character, attacker?: Actor, hit: Partial<HurtInfo> = {}): void {
    characterHurt(this, character, attacker, hit);
  }
  onCharacterDied(character: Character): void {
    characterDied(this, character);
  }
  explode(pos: V, explosion: Explosion): void {
    explode(this, pos, explosion);
  }

  /** The highest surface at the point that somebody standing at the height `fromY` can step onto. */
  groundHeight(x: number, z: number, fromY = Infinity): number {
    return groundHeight(this.map, x, z, fromY);
  }
  /** The surface of the water; −Infinity where there is none. */
  waveHeight(x: number, z: number): number {
    return waterHeight(this.map, x, z, this.time);
  }
  isDeepWater(x: number, z: number): boolean {
    return isDeepWater(this.map, x, z);
  }
  /** The surface of whatever is solid at the point. */
  solidAt(point: V): string | undefined {
    return solidAt(this.map, point);
  }
  /** The surface of the deck or the ground that the point is in. */
  softAt(point: V): string | undefined {
    return softAt(this.map, point);
  }
  /** Whether nothing fixed stands between two points. */
  lineOfSight(from: V, to: V): boolean {
    return lineOfSight(this.rays, from, to);
  }
  /** The first fixed thing along a unit direction. */
  rayStatic(origin: V, direction: V, range: number): StaticHit | undefined {
    return this.rays.first(origin, direction, range);
  }
  /** The first thing at all that a shot along a unit direction hits. */
  hitscan(origin: V, direction: V, range: number, shooter: Character): ShotHit<Character, Vehicle, Boat> {
    return hitscan(this, this.rays, origin, direction, range, shooter);
  }
  /** Moves an upright body out of everything solid. */
  pushOut(pos: V, height: number = CHARACTER.height, radius: number = CHARACTER.radius): void {
    pushOut(this, pos, height, radius);
  }
  /** Whether a body of that height has room where somebody stands. */
  canOccupyHeight(body: Standing & { readonly radius?: number }, height: number): boolean {
    return hasHeadroom(this, feetOf(body, feet), height, body.radius ?? CHARACTER.radius);
  }
  /** Moves a round part of a vehicle, between two heights, out of everything fixed. */
  pushCircle(pos: V, radius: number, y0: number, y1: number): void {
    pushCircle(this.map, pos, radius, y0, y1);
  }

  /** The boat, and the place on its deck, onto which somebody at the point falls. */
  findLanding(point: V): { boat: Boat; spot: V } | undefined {
    for (const boat of this.boats) {
      const spot = boat.landingSpot(point);
      if (spot) return { boat, spot };
    }
    return undefined;
  }
  /** The nearest open ground, or the point itself where there is none. */
  openSpot(x: number, z: number, y = this.map.heightAt(x, z)): { x: number; y: number; z: number } {
    return this.nav.forActor().nearestOpen(x, z, OPEN_WITHIN, y) ?? { x, y, z };
  }
  worldPos(character: Character): V {
    return worldPos(character);
  }
  /** The living members of somebody's team within some metres, themselves among them. */
  teamNear(character: Character, radius: number): Character[] {
    return teamNear(this.characters, character, radius);
  }

  /** Where a character's body can walk. */
  navigationFor({ body }: Character): Ways {
    if (body.id === HUMAN_BODY.id) return this;
    let ways = this.bodyNavigation.get(body.id);
    if (!ways) {
      ways = waysFor(this.map, body);
      this.bodyNavigation.set(body.id, ways);
    }
    return ways;
  }
  groundChanged(minX: number, minZ: number, maxX: number, maxZ: number): void {
    for (const { nav } of [this, { nav: this.tankNav }, ...this.bodyNavigation.values()]) {
      nav.groundChanged(minX, minZ, maxX, maxZ);
    }
  }
}
