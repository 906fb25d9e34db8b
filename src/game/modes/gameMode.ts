import type { SessionField } from '#content/definitions/session/sessionField.ts';
import { modeSettings } from '#content/definitions/session/sessionSettings.ts';
import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import type { PackageMetadata } from '#content/packages/packageMetadata.ts';
import { DEATH_DEFAULTS, type DeathSettings } from '#content/stock/death.ts';
import { type CleanUp, runAll } from '#core/disposal.ts';
import type { ScriptData, ScriptValue } from '#core/scriptValue.ts';
import type { V } from '#core/vector.ts';
import { ScriptResources } from '#game/scripts/scriptResources.ts';
import { createModeServices, disposeModeServices } from '#game/services/createModeServices.ts';
import type { ModeServices } from '#game/services/modeServices.ts';
import type { FactionDefinition } from '#game/world/factions/factions.ts';
import { COMMUNICATION_DEFAULTS, type CommunicationSettings } from '#session/chat/communicationSettings.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { CharacterRules } from '#simulation/characters/characterWorld.ts';
import type { DamageRecord, HurtInfo } from '#simulation/characters/damageInfo.ts';
import { staminaPolicyFor } from '#simulation/characters/movement/staminaPolicy.ts';
import type { ModeControls } from '#simulation/controls/modeControls.ts';
import type { DeathContext, DeathInspection, DeathOutcome } from '#simulation/corpses/corpseWorld.ts';
import type { DoorSnapshot } from '#simulation/doors/doorRecord.ts';
import type { DoorAction, DoorReason } from '#simulation/doors/doorWorld.ts';
import type { Interaction } from '#simulation/interaction/interactionWorld.ts';
import { itemAllowedIn } from '#simulation/inventory/itemAllowedIn.ts';
import type { Pile } from '#simulation/inventory/pickups/pile.ts';
import type { InventoryTarget } from '#simulation/inventory/service/inventoryTarget.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { randomGoal } from '#simulation/npc/ai/randomGoal.ts';
import type { RoleSpec } from '#simulation/roles/role.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { PackageApi } from '../packages/packageApi.ts';
import type { SpawnMenu } from '../presentation/presentation.ts';
import { checkSubscription } from '../world/eventNames.ts';
import type { Participant } from '../world/participant.ts';
import type { World } from '../world/world.ts';
import type { PackageEvent, WorldEvents } from '../world/worldEvents.ts';
import { type ModeCommands, runCommand } from './commands.ts';
import { insertGear, removeGear } from './gearCommands.ts';
import type { EndScreen, MatchState, ModeOptions, SpawnOptions, Spot } from './modeDefinition.ts';
import { participantSpot, spawnParticipant } from './spawning.ts';

/** How far drivers go on a map whose points of interest are all in one place. */
const DRIVE_RADIUS_METRES = 80;

/**
 * The rules of a round: participants, factions, death and respawn, and the end condition. A mode extends this class and
 * overrides what it changes; by default everyone spawns at spawn points and the round never ends. Statics are read on
 * demand, never cached. An instance lives for one round.
 */
export class GameMode {
  /** Alternative ids of the mode. */
  static readonly aliases: readonly string[] = Object.freeze([]);
  static readonly label: string = 'Game mode';
  /** One-line description for menus. */
  static readonly about: string = '';
  /** Required map features: "bases", "tag:home", "spawnPoints", the name of a place. */
  static readonly needs: readonly string[] = [];
  /** Optional map features. */
  static readonly wants: readonly string[] = [];
  /** The class of the mode's HUD, which extends `ModeHud`. */
  static readonly Hud: object | undefined = undefined;
  /** Kept for older packages. */
  static readonly Menu: object | undefined = undefined;
  /** Host settings that every mode has. */
  static readonly baseSessionFields: readonly SessionField[] = [
    {
      id: 'customModels',
      label: 'Allow player model overrides',
      type: 'boolean',
      path: 'customModels',
      default: true,
    },
  ];
  /** Additional host settings. A field replaces an inherited one with the same id. */
  static readonly sessionFields: readonly SessionField[] = [];
  /** Choices that players make before joining: `PlayerField`s, or a function of the map that returns them. */
  static readonly playerFields: unknown = [];
  /** Ids of the package systems that run with this mode. */
  static readonly requires: readonly string[] = [];
  /** Settings for those systems, by system id. */
  static readonly systemSettings: Readonly<Record<string, Readonly<Record<string, unknown>>>> = {};
  /** The input profile and the controllers that players use. */
  static readonly controls: ModeControls['controls'] = { input: 'shooter', movement: 'humanoid' };
  /** The cameras that players can choose from; the first is the default. */
  static readonly views: readonly string[] = ['first', 'third'];
  /** Whether it supports any number of players, as servers require. */
  static readonly multiplayer: boolean = false;
  /** Commands that participants can send. A subclass adds to the inherited ones. */
  static readonly commands: ModeCommands = {
    'mode.dismissUI': { run: 'onDismissUI' },
    'gear.insert': {
      run: 'insertGear',
      args: [{ type: 'integer', min: 0 }, 'id', { type: 'integer', min: 0 }],
    },
    'gear.remove': { run: 'removeGear', args: [{ type: 'integer', min: 0 }, 'id'] },
  };
  /** Restricted items that this mode allows. */
  static readonly allowItems: readonly string[] = [];
  /** Changes to the stances: `prone: false` disables going prone. */
  static readonly stances: CharacterRules['stances'] = undefined;
  /** Overrides of the stock stealth rules; with `enabled: false`, anyone in sight is spotted. */
  static readonly stealth: Readonly<Record<string, unknown>> | undefined = undefined;
  /** Overrides of the stock stamina rules, or false to disable stamina. */
  static readonly stamina: unknown = undefined;
  /** Corpse and loot settings. A key that a subclass leaves out has its default. */
  static readonly death: Partial<DeathSettings> = DEATH_DEFAULTS;
  /** Chat and radio. */
  static readonly communication: Partial<CommunicationSettings> = COMMUNICATION_DEFAULTS;
  /** Damage multipliers by hit zone, replacing the stock values. */
  static readonly hitZoneDamage: Readonly<Record<string, number>> | undefined = undefined;
  /** The tool gun modes available to players; undefined for the defaults. */
  static readonly creatorModes: readonly string[] | undefined = undefined;
  /** Allows all attachments, none, or only those listed. */
  static readonly allowAttachments: boolean | readonly string[] = true;
  /** Roles that exist while the mode runs, by id. */
  static readonly roles: Readonly<Record<string, RoleSpec>> = {};
  /** The names that `install` may register, by kind. */
  static readonly provides: Readonly<Record<string, readonly string[]>> = {};
  /** Registers the mode's content, once per world. */
  static install(_api: PackageApi): void {}
  /** The factions of its rounds, by id. */
  static readonly factions: Readonly<Record<string, FactionDefinition>> = {};

  /** Set on a class loaded from a package. */
  declare static readonly packageManifest?: CatalogRecord;
  declare static readonly packageMetadata?: PackageMetadata;
  /** The id of a class that isn't loaded from a package. */
  declare static readonly id?: string;
  /** Base settings; the host's choices are written into a copy. */
  declare static readonly settings?: Readonly<Record<string, unknown>>;
  /** Whether players have a spawn menu. */
  declare static readonly spawnMenu?: boolean;
  /** False suppresses the announcement of whom a provoked NPC retaliates against. */
  declare static readonly provocationAnnouncements?: boolean;
  /** Whether dead players choose when and where they respawn. */
  declare static readonly manualDeployment?: boolean;

  readonly world: World;
  readonly options: ModeOptions;
  readonly settings: ScriptData;
  /** Whether squads without an enemy patrol from goal to goal. */
  patrols = false;
  /** Whether the day/night cycle runs. */
  dayNight = false;
  /** The hour at which the cycle starts. */
  startHour = 12;
  /** Seconds played in this round. */
  time = 0;
  /** Fraction of maximum health (0 to 1) above which health regenerates; default 0. */
  declare regenAbove?: number;
  /** The local player's spawn menu. */
  declare spawnMenu?: SpawnMenu;
  /** Like the static, but can change during the round. */
  declare manualDeployment?: boolean;
  /** Unsubscribe functions of the listeners added by `listen`. */
  unsubscribe: CleanUp[] = [];
  readonly _runtime: ScriptResources;
  #services: ModeServices | undefined;

  constructor(world: World, options?: ModeOptions) {
    if (!world || !options) reportLostArguments(world);
    const mode = this.#class;
    this.world = world;
    this.options = options ?? {};
    this.settings = modeSettings(mode, this.options.settings);
    // Validates the stamina rules up front: throws if they are invalid.
    staminaPolicyFor(mode);
    this._runtime = new ScriptResources(world, this);
    // A subclass may throw in its constructor, or never reach `super.dispose()`.
    world.modeCleanUps.push(() => GameMode.prototype.dispose.call(this));
  }

  get #class(): typeof GameMode {
    return this.constructor as typeof GameMode;
  }

  /** Returns the required features that the map lacks. */
  static missingOn(map: BuiltMap): string[] {
    // biome-ignore lint/complexity/noThisInStatic: the class that is asked, which extends this one.
    return map.missing(this.needs);
  }

  factions(): Readonly<Record<string, FactionDefinition>> {
    return this.#class.factions;
  }

  /** The package API, scoped to this mode. */
  get api(): PackageApi {
    return this.world.packages.modeApi(this.world.modeId) as PackageApi;
  }

  /** The mode services: the mode's access to its world. */
  get game(): ModeServices {
    this.#services ??= createModeServices(this.world, this);
    return this.#services;
  }

  /** Returns a package system running in this round. */
  system(id: string): ScriptValue {
    return this.world.system(id);
  }

  /** Subscribes to a world event until the round is cleared. Returns an unsubscribe function. */
  listen<Name extends keyof WorldEvents>(name: Name, handler: (event: WorldEvents[Name]) => void): CleanUp;
  listen(name: PackageEvent, handler: (event: ScriptValue) => void): CleanUp;
  listen<Name extends keyof WorldEvents>(name: Name, handler: (event: WorldEvents[Name]) => void): CleanUp {
    checkSubscription(name, handler);
    const { events, guard } = this.world;
    const listener = (event: WorldEvents[Name]) =>
      guard.run(`A listener of "${name}"`, () => handler(event), undefined);
    const remove = events.on(name, listener);
    const stop = () => {
      remove();
      this.unsubscribe = this.unsubscribe.filter((other) => other !== stop);
    };
    this.unsubscribe.push(stop);
    return stop;
  }

  /** Spawns a new character for a participant. */
  spawnParticipant(participant: Participant, spot: Spot, options?: SpawnOptions): Character {
    return spawnParticipant(this, participant, spot, options);
  }

  /** Spawns a character for the local player. */
  addPlayer(spot: Spot, options?: SpawnOptions): Character {
    const player = this.world.viewer ?? this.world.join({ name: 'You', local: true });
    return this.spawnParticipant(player, spot, options);
  }

  /** Chooses a participant's spawn position. */
  participantSpot(participant: Participant): Spot {
    return participantSpot(this.world, participant);
  }

  get participants(): Participant[] {
    return [...this.world.participants];
  }
  get livingParticipants(): Participant[] {
    return this.world.participants.filter(({ alive }) => alive);
  }

  /** Validates and runs a participant's command. */
  command(participant: Participant, name: string, args: readonly unknown[] = []): unknown {
    return runCommand(this, participant, name, args);
  }

  /** Sets up the round, after the current participants have been admitted. A server's first round has none yet. */
  setup(): void {}
  /** Called for each new participant, to assign a team or class. */
  admit(_participant: Participant): void {}
  /** Spawns an admitted participant. */
  join(participant: Participant): void {
    if (!participant.character) this.spawnParticipant(participant, this.participantSpot(participant));
  }
  /**
   * Called when a player leaves or loses the connection. Return true to keep what is theirs: if they come back within a
   * day, `admit` and `join` get the same participant, with the same `data`; otherwise `leave` follows then. By default it
   * follows at once. `hasLeft` is true for who left by the menu, and not for a closed or reloaded window.
   */
  onConnectionLost(_participant: Participant, _hasLeft: boolean): boolean {
    return false;
  }
  leave(_participant: Participant): void {}
  /** Called every step while the round is playing. Call `super.update(dt)`, which counts `time`. */
  update(dt: number): void {
    this.time += dt;
  }

  /**
   * Plain data for the HUD of a viewer, or of a spectator (undefined). Must not leak other players' secrets. While its
   * `shop` or `choosing` is set, the cursor is free, and the player can't look around.
   */
  status(_viewer: Participant | undefined): Record<string, unknown> {
    return {};
  }
  matchState(): MatchState {
    return { remaining: null, teams: [] };
  }

  /**
   * Chooses the target of an NPC that `npc.control` directs with `combat`: null for none, undefined for the nearest
   * enemy that it sees. By default it has none, and never fights. Other NPCs follow their role.
   */
  findTarget(_character: Character): Character | null | undefined {
    return null;
  }
  /** Chooses a destination for a squad or vehicle. */
  pickGoal(character: Character): Spot {
    const { vehicle } = character;
    const { interest } = this.world.map;
    const drive = vehicle && randomGoal(this.world, this.world.tankNav, vehicle.pos, DRIVE_RADIUS_METRES);
    if (drive) return drive;
    return interest[Math.floor(this.world.random() * interest.length)] ?? { x: 0, y: 0, z: 0 };
  }

  onDeath(_character: Character): void {}
  deathOutcome(_actor: Character, context: DeathContext): DeathOutcome | undefined {
    const stays = !context.vehicleDestroyed;
    return { corpse: stays, loot: stays };
  }
  /** Called when a dead participant chooses to continue, and may respawn. By default the dead stay dead. */
  onDeathContinue(_participant: Participant, _death: DeathInspection): void {}
  /** Return false to deny viewing an inventory. */
  canInspectInventory(_participant: Participant, _target: InventoryTarget, _operation: string): boolean {
    return true;
  }
  /** Return false to deny changing an inventory. */
  canManageInventory(_participant: Participant, _target: InventoryTarget, _operation: string): boolean {
    return true;
  }
  /** Return false to cancel the hit. */
  canDamage(_target: Character, _attacker: Character | undefined, _amount: number): boolean {
    return true;
  }
  onShot(_character: Character): void {}
  /** Called after damage is applied, before any resulting death. */
  onHurt(_target: Character, _attacker: Character | undefined, _hit: HurtInfo): void {}
  onHeal(_healer: Character, _patient: Character, _amount: number): void {}
  /** Undefined applies the default: locked doors can't be opened. */
  canUseDoor(_actor: Character, _door: DoorSnapshot, _action: DoorAction): boolean | undefined {
    return undefined;
  }
  onDoorChanged(_door: DoorSnapshot, _reason: DoorReason): void {}
  onResupply(_giver: Character, _receiver: Character): void {}
  /** Called when a participant closes a screen that the mode opened. */
  onDismissUI(_participant: Participant): void {}
  /** Return a number to replace the damage left after armour. */
  modifyDamage(_target: Character, _amount: number, _hit: DamageRecord): number | undefined {
    return undefined;
  }
  /** Whether a character may have an item; `context.action` says how it is acquired. */
  allowItem(_actor: Character, itemId: string, _context: object): boolean {
    return itemAllowedIn(this.#class, itemId);
  }
  insertGear(participant: Participant, hostUid: number, slot: string, itemUid: number): true {
    return insertGear(this, participant, hostUid, slot, itemUid);
  }
  removeGear(participant: Participant, hostUid: number, slot: string): true {
    return removeGear(participant, hostUid, slot);
  }
  onExplosion(_position: V, _radius: number, _owner: Character | null): void {}
  onVehicleDestroyed(_vehicle: Vehicle, _attacker: Character | undefined): void {}
  onCashTaken(_pile: Pile): void {}

  /**
   * Returns the mode's own action for the interact key, as `{ label, run }`. Only standing up from a seat comes first.
   */
  interaction(_character: Character): Interaction | undefined {
    return undefined;
  }
  /** Whether a screen opened by the mode is capturing the participant's input. */
  inputLocked(_participant: Participant): boolean {
    return false;
  }
  /**
   * The name tag above a character, per viewer: undefined for the default, null for none. On a server, the viewer is
   * undefined for players who have no character.
   */
  tag(_character: Character, _viewer: Participant | undefined): string | null | undefined {
    return undefined;
  }

  /** The round's result from one participant's point of view: "win", "lose", "draw" or a word of the mode's own. */
  resultFor(_participant: Participant): string | null | undefined {
    return this.world.result;
  }
  endScreen(result: string | null, _winner: unknown, viewer: Participant | undefined): EndScreen {
    return {
      title: result === 'win' ? 'You win' : 'Round over',
      // On a server the next round follows by itself.
      text: viewer?.local === false ? '' : 'Click or press R for the menu.',
    };
  }

  /** Releases the round's resources. Every step runs even if one throws. */
  dispose(): void {
    const listening = this.unsubscribe;
    this.unsubscribe = [];
    runAll(
      [() => this._runtime.dispose(), ...listening, () => disposeModeServices(this.#services)],
      'The mode did not end cleanly',
    );
  }
}

/** For a subclass whose constructor passed too little on. */
function reportLostArguments(world: World | undefined): void {
  const advice =
    'A constructor must pass on all that it is given: constructor(...given) { super(...given); }';
  if (!world) throw new Error(advice);
  world.guard.log("The host's settings are lost", new Error(advice));
}
