import { GameMode, yawFromDir } from '../../js/sdk/modes.js';
import { Builder, TOOL_GUN } from './builder.js';
import { ChatNews } from './chatNews.js';
import { ACTIONS, KEYS, KEYS_PROFILE } from './controls.js';
import { SandboxHud } from './hud/sandboxHud.js';
import { SpawnLimits, sizeOf } from './spawnLimits.js';
import { faceOpenGround, startFor } from './starts.js';

const RESPAWN_SECONDS = 3;
const DEFAULT_HOUR = 11;
/** The colour of sky and fog on maps whose makers chose none. */
const PLAIN_SKIES = [0xa7cbd6, 0x94b7ce];
/** The players' side, which friendly NPCs share. */
const PLAYERS = { team: 'friendly', shirt: 0x3d6685 };

/** @type {typeof GameMode.factions} */
const FACTIONS = {
  friendly: { label: 'Friendly', color: PLAYERS.shirt, relations: { hostile: 'hostile' } },
  hostile: { label: 'Hostile', color: 0xa74b41, relations: { friendly: 'hostile' } },
  neutral: { label: 'Neutral', color: 0x69806b },
  wildlife: { label: 'Wildlife', color: 0x8a6a3f },
};

/** @returns {{ type: 'enum', values: string[] }} */
const oneOf = (values) => ({ type: 'enum', values });

/** Everyone has a tool gun, and the round never ends. */
export default class Sandbox extends GameMode {
  static aliases = ['free'];
  static multiplayer = true;
  static spawnMenu = true;
  static provocationAnnouncements = false;
  static deathPresentation = { sound: false };
  /** In the game's public channel, the dead would miss what their friends write. */
  static communication = { textDefault: 'mode.sandbox.all' };
  static factions = FACTIONS;
  static Hud = SandboxHud;
  static controls = { ...GameMode.controls, ui: KEYS_PROFILE };
  static provides = { inputProfiles: [KEYS_PROFILE] };
  /** @type {typeof GameMode.sessionFields} */
  static sessionFields = [
    {
      id: 'sharing',
      label: "Players may edit each other's things",
      type: 'boolean',
      path: 'sharing',
      default: false,
    },
    {
      id: 'invulnerable',
      label: 'Players on foot take no damage',
      type: 'boolean',
      path: 'invulnerable',
      default: false,
    },
    {
      id: 'hour',
      label: 'Time of day',
      type: 'number',
      path: 'hour',
      min: 0,
      max: 23,
      step: 1,
      default: DEFAULT_HOUR,
    },
  ];
  /** @type {typeof GameMode.commands} */
  static commands = {
    'free.select': {
      run: 'selectEntry',
      args: [
        'string',
        {
          type: 'options',
          keys: { faction: oneOf(Object.keys(FACTIONS)), ai: 'boolean', modelId: 'string' },
        },
      ],
    },
    'free.construct': {
      run: 'chooseAction',
      args: [
        oneOf(ACTIONS),
        {
          type: 'options',
          keys: {
            axis: oneOf(['x', 'y', 'z']),
            length: { type: 'number', min: 0.1, max: 100 },
            input: oneOf(['power', 'on', 'off', 'toggle']),
          },
        },
      ],
    },
    'free.next': { run: 'nextAction' },
    'free.place': { run: 'placeSelected' },
    'free.undo': { run: 'undo' },
    'free.cleanup': { run: 'cleanUp' },
    'free.mode': { run: 'chooseMode', args: [oneOf(['spawn', 'manipulate'])] },
  };

  /** @type {typeof GameMode.install} */
  static install(api) {
    api.controls.inputs.define(KEYS_PROFILE, KEYS);
  }

  /** @type {Map<object, Builder>} */
  builders = new Map();
  limits = new SpawnLimits(this.game.sandbox.limits, this.builders);

  constructor(world, options) {
    super(world, options);
    this.dayNight = true;
    this.startHour = Number(this.settings.hour);
  }

  setup() {
    const { background, fog } = this.game.lighting.inspect();
    const hasOwnSky = [background, fog].some((color) => !PLAIN_SKIES.includes(color));
    // It stays until somebody chooses a time.
    if (hasOwnSky && this.startHour === DEFAULT_HOUR) this.dayNight = false;
    this.spawnMenu = this.game.sandbox.menu();
    this.game.chat.channels.define('all', { label: 'All', lateHistory: true });
    this.news = new ChatNews(this, 'Free Mode');
    this.game.voice.configure({ channels: [{ id: 'everyone', label: 'Everyone' }] });
  }

  admit(participant) {
    const builder = this.builders.get(participant) ?? new Builder(this.game, participant);
    this.builders.set(participant, builder);
    builder.resume();
    Object.assign(participant.data, { team: PLAYERS.team, tools: builder.tools });
  }

  join(participant) {
    if (participant.alive) return;
    const { actors, equipment } = this.game;
    const { tools } = this.builders.get(participant);
    const { at, facing } = startFor(this, participant);
    const character = this.spawnParticipant(participant, at, PLAYERS);
    if (facing) actors.face(character, yawFromDir(facing.x - at.x, facing.z - at.z));
    equipment.outfit(character, [{ id: 'tshirt', color: 'team' }, 'cargoPants', 'boots', 'daypack']);
    equipment.tool(character, TOOL_GUN);
    // Gives the new character's tool gun the look of its mode.
    if (tools.creatorMode) tools.setMode(tools.creatorMode);
    faceOpenGround(this.game, character, tools);
  }

  /** Their things wait for them until others need the room. */
  onConnectionLost(participant, hasLeft) {
    if (!hasLeft) this.news.awaitReturn(participant);
    const builder = this.builders.get(participant);
    // To the end: whoever has been gone for longest makes room first.
    this.builders.delete(participant);
    this.builders.set(participant, builder);
    return builder.pause();
  }

  leave(participant) {
    this.builders.get(participant)?.dispose();
    this.builders.delete(participant);
  }

  update(dt) {
    super.update(dt);
    this.game.respawns.update(dt, { spawn: (participant) => this.join(participant) });
    for (const builder of this.builders.values()) builder.update(dt);
  }

  physicsStep(dt) {
    for (const { tools, isAbsent } of this.builders.values()) if (!isAbsent) tools.physicsStep(dt);
  }

  status(viewer) {
    const builder = this.builders.get(viewer);
    if (!builder) return {};
    return {
      ...builder.status(),
      spawnLimit: this.limits.of('spawns', builder).limit,
      spawnProblem: this.limits.problem(builder.selectedSize, builder) || undefined,
      budget: this.limits.tightest(builder.selectedSize, builder),
      respawnIn: this.game.respawns.remaining(viewer),
    };
  }

  canDamage(target) {
    return !(this.settings.invulnerable && target.isPlayer);
  }

  onDeath(character) {
    const participant = this.game.match.participantOf(character);
    if (participant) this.game.respawns.schedule(participant, RESPAWN_SECONDS);
  }

  /** Players show their names to each other. */
  tag({ isPlayer, name }) {
    return isPlayer ? name : undefined;
  }

  // The tool gun's hooks.

  say(participant, text) {
    this.builders.get(participant)?.say(text);
  }

  spawn(participant, entryId, point, options) {
    this.limits.makeRoom(sizeOf(this.game.sandbox.entry(entryId)));
    return this.builders.get(participant).spawn(entryId, point, options);
  }

  spawnProblem(participant, entry) {
    return this.limits.problem(sizeOf(entry), this.builders.get(participant));
  }

  toolsHolding(body) {
    return this.game.sandbox.holding(body);
  }

  /** The map's loose props are everyone's to build with; its objects and doors are nobody's. */
  canBuild(_participant, { kind, owner }) {
    const isShared = owner === undefined ? kind === 'prop' : this.settings.sharing;
    return isShared ? true : undefined;
  }

  // The commands. Their arguments have been checked against the declarations above.

  selectEntry(participant, entryId, options) {
    this.builders.get(participant).select(entryId, options);
  }

  chooseAction(participant, action, settings) {
    this.builders.get(participant).tools.setConstruction(action, settings);
  }

  /** Counted here, since on a server a client may press the key again before it sees the last change. */
  nextAction(participant) {
    const { tools } = this.builders.get(participant);
    const { action, axis, length, input } = tools.constructionStatus();
    const next = ACTIONS[(ACTIONS.indexOf(action) + 1) % ACTIONS.length];
    tools.setConstruction(next, { axis, length, input });
  }

  chooseMode(participant, mode) {
    const builder = this.builders.get(participant);
    // The last message was about the other mode.
    builder.say('');
    builder.tools.setMode(mode);
  }

  placeSelected(participant) {
    this.builders.get(participant).tools.place();
  }

  undo(participant) {
    this.builders.get(participant).undo();
  }

  cleanUp(participant) {
    this.builders.get(participant).cleanUp();
  }
}
