import type { SessionField } from '#content/definitions/sessionField.ts';
import { modeSettings } from '#content/definitions/sessionSettings.ts';
import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import type { PackageMetadata } from '#content/packages/packageMetadata.ts';
import type { DeathSettings } from '#content/stock/death.ts';
import { type CleanUp, runAll } from '#core/disposal.ts';
import type { V } from '#core/vector.ts';
import { COMMUNICATION_DEFAULTS, type CommunicationSettings } from '#session/chat/communicationSettings.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { CharacterRules } from '#simulation/characters/characterWorld.ts';
import { staminaPolicyFor } from '#simulation/characters/staminaPolicy.ts';
import type { DamageRecord, HurtInfo } from '#simulation/combat/damageInfo.ts';
import type { ModeControls } from '#simulation/controls/modeControls.ts';
import type { DoorSnapshot } from '#simulation/doors/doorRecord.ts';
import type { DoorAction, DoorReason } from '#simulation/doors/doorWorld.ts';
import type { Interaction } from '#simulation/interaction/interactionWorld.ts';
import { itemAllowedIn } from '#simulation/inventory/itemAllowedIn.ts';
import type { Pile } from '#simulation/inventory/pickups/pile.ts';
import type { InventoryTarget } from '#simulation/inventory/service/inventoryTarget.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { RoleSpec } from '#simulation/npc/role.ts';
import type { PackageApi } from '../packages/packageApi.ts';
import type { SpawnMenu } from '../presentation/presentation.ts';
import type { Vehicle } from '../world/craft.ts';
import type { FactionDefinition } from '../world/factions.ts';
import type { Participant } from '../world/participant.ts';
import type { RoundResult } from '../world/runningMode.ts';
import type { World } from '../world/world.ts';
import type { WorldEvents } from '../world/worldEvents.ts';
import { type ModeCommands, runCommand } from './commands.ts';
import { insertGear, removeGear } from './gearCommands.ts';
import type {
  DeathContext,
  DeathOutcome,
  EndScreen,
  MatchState,
  ModeOptions,
  SpawnOptions,
  Spot,
} from './modeDefinition.ts';
import { ScriptResources } from './scripts/scriptResources.ts';
import { createModeServices, disposeModeServices } from './services/createModeServices.ts';
import type { ModeServices } from './services/modeServices.ts';
import { participantSpot, spawnParticipant } from './spawning.ts';

/**
 * The rules of a round: who takes part, who fights whom, what happens to the dead, whether and how it ends. A mode
 * extends this class and overrides what it changes; without any change everybody appears at spawn points, and
 * nothing ends the round. Its statics are read whenever they are needed. An instance lives for one round.
 */
export class GameMode {
  /** Other names that the mode goes by. */
  static readonly aliases: readonly string[] = Object.freeze([]);
  static readonly label: string = 'Game mode';
  /** One line for menus. */
  static readonly about: string = '';
  /** What a map must have: "bases", "tag:home", "spawnPoints", the name of a place. */
  static readonly needs: readonly string[] = [];
  /** What the mode can do without. */
  static readonly wants: readonly string[] = [];
  /** The panel of a player's screen. */
  static readonly Hud: object | undefined = undefined;
  static readonly Menu: object | undefined = undefined;
  /** What the host of any mode may choose. */
  static readonly baseSessionFields: readonly SessionField[] = [
    {
      id: 'customModels',
      label: 'Allow player model overrides',
      type: 'boolean',
      path: 'customModels',
      default: true,
    },
  ];
  /** What the host may choose besides. A field takes the place of an inherited one with its id. */
  static readonly sessionFields: readonly SessionField[] = [];
  /** What players may choose before they join: `PlayerField`s, or a function of the map that answers them. */
  static readonly playerFields: unknown = [];
  /** The ids of the package systems that run with it. */
  static readonly requires: readonly string[] = [];
  /** Their settings, by their ids. */
  static readonly systemSettings: Readonly<Record<string, Readonly<Record<string, unknown>>>> = {};
  static readonly controls: ModeControls['controls'] = { input: 'shooter', movement: 'humanoid' };
  /** The cameras that players can choose from, the usual one first. */
  static readonly views: readonly string[] = ['first', 'third'];
  /** Whether it can have any number of players, as servers need. */
  static readonly multiplayer: boolean = false;
  /** What participants may ask of it. A class names its own; those it inherits stay. */
  static readonly commands: ModeCommands = {
    'mode.dismissUI': { run: 'onDismissUI' },
    'gear.insert': {
      run: 'insertGear',
      args: [{ type: 'integer', min: 0 }, 'id', { type: 'integer', min: 0 }],
    },
    'gear.remove': { run: 'removeGear', args: [{ type: 'integer', min: 0 }, 'id'] },
  };
  /** The restricted items that it has. */
  static readonly allowItems: readonly string[] = [];
  static readonly stances: CharacterRules['stances'] = undefined;
  /** Changes to the stock rules of being seen; `enabled: false` has everybody in sight spotted. */
  static readonly stealth: Readonly<Record<string, unknown>> | undefined = undefined;
  /** False, or changes to the stock rules of stamina. */
  static readonly stamina: unknown = undefined;
  static readonly death: Partial<DeathSettings> = {};
  static readonly communication: Partial<CommunicationSettings> = COMMUNICATION_DEFAULTS;
  /** What zones make of damage, in place of the stock numbers. */
  static readonly hitZoneDamage: Readonly<Record<string, number>> | undefined = undefined;
  /** What players may do with a tool gun; the usual when missing. */
  static readonly creatorModes: readonly string[] | undefined = undefined;
  /** All, none, or only these. */
  static readonly allowAttachments: boolean | readonly string[] = true;
  /** Roles that exist while it runs, by their ids. */
  static readonly roles: Readonly<Record<string, RoleSpec>> = {};
  /** The names that `install` may register, by their kinds. */
  static readonly provides: Readonly<Record<string, readonly string[]>> = {};
  /** Registers what the mode brings along, once a world. */
  static install(_api: PackageApi): void {}
  static readonly factions: Readonly<Record<string, FactionDefinition>> = {};

  /** Set for a class that comes from a package. */
  declare static readonly packageManifest?: CatalogRecord;
  declare static readonly packageMetadata?: PackageMetadata;
  /** For a class that doesn't. */
  declare static readonly id?: string;
  /** What the chosen settings are written into a copy of. */
  declare static readonly settings?: Readonly<Record<string, unknown>>;
  /** Whether players have a list of things to put into the world. */
  declare static readonly spawnMenu?: boolean;
  /** False: players aren't told whom a character of the game strikes back at. */
  declare static readonly provocationAnnouncements?: boolean;
  /** Whether the dead choose when and where they go on. */
  declare static readonly manualDeployment?: boolean;

  readonly world: World;
  readonly options: ModeOptions;
  readonly settings: Record<string, unknown>;
  /** Whether squads without an enemy go from one goal to the next. */
  patrols = false;
  /** Whether the hours pass. */
  dayNight = false;
  /** The hour of the day at which they begin to. */
  startHour = 12;
  /** Seconds that this round has been played. */
  time = 0;
  /** 0 to 1: the share of full health above which health comes back by itself; 0 when missing. */
  declare regenAbove?: number;
  /** The list of things that whoever plays at this machine puts into the world. */
  declare spawnMenu?: SpawnMenu;
  /** As on the class, for as long as it holds. */
  declare manualDeployment?: boolean;
  /** What ends the listening that `listen` began. */
  unsubscribe: CleanUp[] = [];
  readonly _runtime: ScriptResources;
  #services: ModeServices | undefined;

  constructor(world: World, options: ModeOptions = {}) {
    const mode = this.#class;
    this.world = world;
    this.options = options;
    this.settings = modeSettings(mode, options.settings);
    // A mistake in the rules of the mode is told before anybody plays by them.
    staminaPolicyFor(mode);
    this._runtime = new ScriptResources(world, this);
  }

  get #class(): typeof GameMode {
    return this.constructor as typeof GameMode;
  }

  /** What the mode needs and the map lacks. */
  static missingOn(map: BuiltMap): string[] {
    // biome-ignore lint/complexity/noThisInStatic: the class that is asked, which extends this one.
    return map.missing(this.needs);
  }

  factions(): Readonly<Record<string, FactionDefinition>> {
    return this.#class.factions;
  }

  /** What the mode may register, as packages do. */
  get api(): PackageApi | undefined {
    return this.world.packages?.modeApi?.(this.world.modeId) as PackageApi | undefined;
  }

  /** What the mode may do in its world. */
  get game(): ModeServices {
    this.#services ??= createModeServices(this.world, this);
    return this.#services;
  }

  /** A system of a package that runs in this round. */
  system(id: string): object | undefined {
    return this.world.system(id);
  }

  /** Listens to the world until the round is cleared, or the answer is called. */
  listen<Name extends keyof WorldEvents>(name: Name, handler: (event: WorldEvents[Name]) => void): CleanUp {
    const { events, guard } = this.world;
    const hear = (event: WorldEvents[Name]) =>
      guard.run(`A listener of "${name}"`, () => handler(event), undefined);
    const forget = events.on(name, hear);
    const stop = () => {
      forget();
      this.unsubscribe = this.unsubscribe.filter((other) => other !== stop);
    };
    this.unsubscribe.push(stop);
    return stop;
  }

  /** Gives a participant a new body at a spot. */
  spawnParticipant(participant: Participant, spot: Spot, options?: SpawnOptions): Character {
    return spawnParticipant(this, participant, spot, options);
  }

  /** Gives whoever sits at this machine a body. */
  addPlayer(spot: Spot, options?: SpawnOptions): Character {
    const player = this.world.viewer ?? this.world.join({ name: 'You', local: true });
    return this.spawnParticipant(player, spot, options);
  }

  /** Where a participant appears. */
  participantSpot(participant: Participant): Spot {
    return participantSpot(this.world, participant);
  }

  get participants(): Participant[] {
    return [...this.world.participants];
  }
  get livingParticipants(): Participant[] {
    return this.world.participants.filter(({ alive }) => alive);
  }

  /** Does what a participant asks for, if the mode has such a command. */
  command(participant: Participant, name: string, args: readonly unknown[] = []): unknown {
    return runCommand(this, participant, name, args);
  }

  /** Prepares the round, once everybody who is there has been admitted. */
  setup(): void {}
  /** Somebody takes part from now on, and is given a side, a class. */
  admit(_participant: Participant): void {}
  /** Gives somebody a body. */
  join(participant: Participant): void {
    if (!participant.character) this.spawnParticipant(participant, this.participantSpot(participant));
  }
  leave(_participant: Participant): void {}
  /** Every step, while the round is played. */
  update(dt: number): void {
    this.time += dt;
  }

  /** What the screen of a viewer shows, or of somebody who only watches. It must not tell others' secrets. */
  status(_viewer: Participant | undefined): Record<string, unknown> {
    return {};
  }
  matchState(): MatchState {
    return { remaining: null, teams: [] };
  }

  /** The only one whom a character of the game may fight now; null: nobody; undefined: any enemy it sees. */
  findTarget(_character: Character): Character | null | undefined {
    return null;
  }
  /** Where a squad or a vehicle heads for. */
  pickGoal(_character: Character): Spot {
    const { interest } = this.world.map;
    return interest[Math.floor(Math.random() * interest.length)] ?? { x: 0, y: 0, z: 0 };
  }

  onDeath(_character: Character): void {}
  deathOutcome(_actor: Character, context: DeathContext): DeathOutcome | undefined {
    const stays = !context.vehicleDestroyed;
    return { corpse: stays, loot: stays };
  }
  /** Somebody who died wants to go on. */
  onDeathContinue(_participant: Participant, _death: object): void {}
  /** False refuses. */
  canInspectInventory(_participant: Participant, _target: InventoryTarget, _operation: string): boolean {
    return true;
  }
  /** The same for what changes an inventory. */
  canManageInventory(_participant: Participant, _target: InventoryTarget, _operation: string): boolean {
    return true;
  }
  /** False: the hit never happened. */
  canDamage(_target: Character, _attacker: Character | undefined, _amount: number): boolean {
    return true;
  }
  onShot(_character: Character): void {}
  /** After the damage, and before it kills. */
  onHurt(_target: Character, _attacker: Character | undefined, _hit: HurtInfo): void {}
  onHeal(_healer: Character, _patient: Character, _amount: number): void {}
  /** Without an answer, locked doors can't be opened. */
  canUseDoor(_actor: Character, _door: DoorSnapshot, _action: DoorAction): boolean | undefined {
    return undefined;
  }
  onDoorChanged(_door: DoorSnapshot, _reason: DoorReason): void {}
  onResupply(_giver: Character, _receiver: Character): void {}
  /** A participant closed the screen that the mode had opened for them. */
  onDismissUI(_participant: Participant): void {}
  /** A number takes the place of what came through all protection. */
  modifyDamage(_target: Character, _amount: number, _hit: DamageRecord): number | undefined {
    return undefined;
  }
  /** Whether somebody may have an item; `context.action` is how they come by it. */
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

  /** The mode's own offer for the interact key, before all others. */
  interaction(_character: Character): Interaction | undefined {
    return undefined;
  }
  /** A screen that the mode opened for the participant holds the controls. */
  inputLocked(_participant: Participant): boolean {
    return false;
  }
  /** What stands over a character's head for whoever looks: the usual without an answer, nothing for null. */
  tag(_character: Character, _viewer: Participant | undefined): string | null | undefined {
    return undefined;
  }

  /** How the round ended for somebody. */
  resultFor(_participant: Participant): RoundResult | null | undefined {
    return this.world.result;
  }
  endScreen(result: RoundResult | null, _winner: unknown, _viewer: Participant | undefined): EndScreen {
    return {
      title: result === 'win' ? 'You win' : 'Round over',
      text: 'Click or press R for the menu.',
    };
  }

  /** Gives everything of the round back, to the end whatever fails. */
  dispose(): void {
    const listening = this.unsubscribe;
    this.unsubscribe = [];
    runAll(
      [() => this._runtime.dispose(), ...listening, () => disposeModeServices(this.#services)],
      'The mode did not end cleanly',
    );
  }
}
