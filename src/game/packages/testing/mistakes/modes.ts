// Mistakes in the class of a mode.
import { modePackage } from '#testing/testContent.ts';
import { type Mistakes, mode, object } from './mistake.ts';

export const MODE_MISTAKES: Mistakes = {
  'a misspelt event': {
    files: mode('wrong-event', `setup() { this.listen('dies', () => {}); }`),
    says: ['The game has no event "dies"; did you mean "died"? (at gamemodes/wrong-event/index.js:3)'],
  },
  'a listener that does not exist': {
    files: mode('no-listener', `setup() { this.listen('died', this.onDied); }`),
    says: [
      `The round could not start: A listener of "died" must be a function (at gamemodes/no-listener/index.js:3)`,
    ],
  },
  'a constructor that passes nothing on': {
    files: mode('blocked', 'constructor() { super(); }'),
    says: [
      `The round could not start: A constructor must pass on all that it is given: constructor(...given) { super(...given); } (at gamemodes/blocked/index.js:3)`,
    ],
  },
  'a constructor that passes on the world alone': {
    files: mode('half-blocked', 'constructor(world) { super(world); }'),
    says: [
      `The host's settings are lost: A constructor must pass on all that it is given: constructor(...given) { super(...given); } (at gamemodes/half-blocked/index.js:3)`,
    ],
  },
  'a misspelt hook and static, and a forgotten super.update': {
    files: mode(
      'misspelt',
      `  static hud = class {};
  onDeth() {}
  update(dt) {
    this.updates(dt);
  }
  updates() {}
  countSheep() {}
  install() {}`,
    ),
    says: [
      `mode:misspelt (gamemodes/misspelt): The game never uses "onDeth". Did you mean "onDeath"? (at gamemodes/misspelt/index.js:4)`,
      `mode:misspelt (gamemodes/misspelt): The game never uses "install". Did you mean "static install"? (at gamemodes/misspelt/index.js:10)`,
      `mode:misspelt (gamemodes/misspelt): The game never uses "static hud". Did you mean "static Hud"? (at gamemodes/misspelt/index.js:3)`,
      `mode:misspelt (gamemodes/misspelt): update must call super.update(dt). Without it, this.time stays at 0 (at gamemodes/misspelt/index.js:5)`,
    ],
  },
  'fields that must be static': {
    files: mode(
      'unstatic',
      `  // Don't read this { as code
  multiplayer = true
  hud = class { label = 'Mine'; };
  sessionFields = [
    { id: 'night', label: 'Night', type: 'boolean', path: 'night' },
  ]
  spawnMenu = undefined;
  roles = ['cook'];
  setup() {
    let label;
    label = this.roles[0];
  }`,
    ),
    says: [
      `mode:unstatic (gamemodes/unstatic): The game never uses "multiplayer". Did you mean "static multiplayer"? (at gamemodes/unstatic/index.js:4)`,
      `mode:unstatic (gamemodes/unstatic): The game never uses "hud". Did you mean "static Hud"? (at gamemodes/unstatic/index.js:5)`,
      `mode:unstatic (gamemodes/unstatic): The game never uses "sessionFields". Did you mean "static sessionFields"? (at gamemodes/unstatic/index.js:6)`,
    ],
  },
  'a misspelt hook of a HUD': {
    files: modePackage(
      'blank-hud',
      `import { GameMode, ModeHud } from '../../js/sdk/modes.js';
class Panel extends ModeHud {
  updtae() { this.redraw(); }
  redraw() {}
}
export default class extends GameMode { static Hud = Panel; }`,
    ),
    says: [
      'mode:blank-hud (gamemodes/blank-hud): The game never uses "updtae". Did you mean "update"? (at gamemodes/blank-hud/index.js:3)',
    ],
  },
  'a place without a height': {
    files: mode('placeless', `setup() { this.game.npc.spawn({ role: 'soldier', at: { x: 1, z: 2 } }); }`),
    says: [
      'The round could not start: Expected a finite world position (it needs x, y and z) (at gamemodes/placeless/index.js:3)',
    ],
  },
  'an unknown kind of damage': {
    files: mode(
      'frosty',
      `join(p) { super.join(p); this.game.vitals.damage(p.character, 5, { kind: 'frost' }); }`,
    ),
    says: [
      'The mode hook join failed: Unknown damage kind (use one of bullet, explosion, melee, other) (at gamemodes/frosty/index.js:3)',
    ],
  },
  'a chat message that is only a text': {
    files: mode('wordless', `setup() { this.game.chat.send('Hello'); }`),
    says: [
      `The round could not start: A message needs a text: chat.send({ text: 'Hello' }) (at gamemodes/wordless/index.js:3)`,
    ],
  },
  'a chat message with an unknown field': {
    files: mode(
      'whisper',
      `join(participant) { this.game.chat.send({ text: 'You spy', to: participant }); }`,
    ),
    says: [
      `The mode hook join failed: chat.send has an unknown field "to" (to address one player, use restrictTo: ['participant:' + participant.id]) (at gamemodes/whisper/index.js:3)`,
    ],
  },
  'misspelt factions': {
    files: mode(
      'undecided',
      `  static factions = { raiders: { lable: 'Raiders', relations: { playrs: 'hostile' } }, players: {}, team2: {} };
  setup() {
    for (const team of ['radiers', 'team3', 'villagers']) this.game.npc.spawn({ team });
  }`,
    ),
    says: [
      'mode:undecided (gamemodes/undecided): There is no faction "playrs"; did you mean "players"? (at gamemodes/undecided/index.js:3)',
      'mode:undecided (gamemodes/undecided): "static factions.raiders" has an unknown field "lable"; did you mean "label"? (at gamemodes/undecided/index.js:3)',
      'There is no faction "radiers"; did you mean "raiders"? (at gamemodes/undecided/index.js:5)',
    ],
  },
  'an NPC with an unknown role': {
    files: mode('casting', `setup() { this.game.npc.spawn({ role: 'soldir' }); }`),
    says: ['The round could not start: No role "soldir" (at gamemodes/casting/index.js:3)'],
  },
  'a mistyped service': {
    files: mode('no-service', 'setup() { this.game.chta.send({}); }'),
    says: [
      "The round could not start: Cannot read properties of undefined (reading 'send') (at gamemodes/no-service/index.js:3)",
    ],
  },
  'an unknown result of a round': {
    files: mode('triumph', `setup() { this.game.match.finish('won'); }`),
    says: [
      'The round could not start: Invalid round result (use win, lose, draw, over) (at gamemodes/triumph/index.js:3)',
    ],
  },
  'a character in the status': {
    files: mode(
      'bodily',
      `  static multiplayer = true;
  status(viewer) {
    return { place: viewer.character.pos, leader: [viewer.character], scores: new Map([['Ann', 1]]) };
  }`,
    ),
    play(world) {
      const { place, ...refused } = world.status();
      return [`The HUD gets ${JSON.stringify(refused)}`];
    },
    says: [
      'The HUD gets {"leader":null,"scores":null}',
      'The status key "leader" of the mode bodily failed: Only plain data can be sent, not a Character',
      'The status key "scores" of the mode bodily failed: Only plain data can be sent, not a Map (use Object.fromEntries(map))',
    ],
  },
  'misspelt options of services': {
    files: {
      ...mode(
        'astray-mode',
        `  setup() {
    const { npc, objects, vehicles, chat } = this.game;
    const position = { x: 0, y: 0, z: 0 };
    const guard = npc.spawn({ position, brain: { wieghts: {} } });
    npc.attach(guard, 'soldier', { behaviours: [], profile: { sigth: 40 } });
    objects.create('astray-objects.thing', { at: [0, 0, 0] });
    vehicles.create('zembrick-vehicles.car', { haeding: 1 });
    chat.channels.define('radio', { lable: 'Radio' });
    chat.declare({ messages: [{ id: 'help', chanel: 'radio' }] });
  }`,
      ),
      ...object('astray-objects', `label: 'Box', size: [1, 1, 1], color: 0, physics: { mode: 'none' }`),
    },
    says: [
      'npc.spawn has an unknown field "position"; did you mean "at"? (at gamemodes/astray-mode/index.js:6)',
      'npc.spawn has an unknown field "brain.wieghts"; did you mean "weights"? (at gamemodes/astray-mode/index.js:6)',
      'npc.attach has an unknown field "behaviours"; did you mean "behaviors"? (at gamemodes/astray-mode/index.js:7)',
      `The NPC's role "soldier" has an unknown field "profile.sigth"; did you mean "sight"? (at gamemodes/astray-mode/index.js:7)`,
      'objects.create has an unknown field "at"; did you mean "position"? (at gamemodes/astray-mode/index.js:8)',
      'vehicles.create has an unknown field "haeding"; did you mean "heading"? (at gamemodes/astray-mode/index.js:9)',
      'Chat channel "mode.astray-mode.radio" has an unknown field "lable"; did you mean "label"? (at gamemodes/astray-mode/index.js:10)',
      'Chat message "mode.astray-mode.help" has an unknown field "chanel"; did you mean "channel"? (at gamemodes/astray-mode/index.js:11)',
    ],
  },
  'statics of the wrong type': {
    files: mode(
      'typed',
      `  static needs = 'spawnPoints';
  static allowItems = 'rifle';
  static hitZoneDamage = { haed: 3 };
  static commands = { go: 'run' };
  static stances = { pron: false };
  static sessionFields = [{ id: 'night', lable: 'Night', type: 'bolean', path: 'night' }];
  static roles = { cook: { lodout: [], add: [], look: { modle: 'suit' } } };
  run() {}`,
    ),
    says: [
      'mode:typed (gamemodes/typed): "static needs" must be a list of texts (at gamemodes/typed/index.js:3)',
      'mode:typed (gamemodes/typed): "static allowItems" must be a list of texts (at gamemodes/typed/index.js:4)',
      'mode:typed (gamemodes/typed): "static hitZoneDamage" has an unknown field "haed"; did you mean "head"? (at gamemodes/typed/index.js:5)',
      `mode:typed (gamemodes/typed): "static commands.go" must be a record, such as { run: 'method' } (at gamemodes/typed/index.js:6)`,
      'mode:typed (gamemodes/typed): "static stances" has an unknown field "pron"; did you mean "prone"? (at gamemodes/typed/index.js:7)',
      'mode:typed (gamemodes/typed): "static sessionFields.0" has an unknown field "lable"; did you mean "label"? (at gamemodes/typed/index.js:8)',
      'mode:typed (gamemodes/typed): "static sessionFields.0" has the unknown type "bolean"; did you mean "boolean"? (at gamemodes/typed/index.js:8)',
      'mode:typed (gamemodes/typed): "static roles.cook" has an unknown field "lodout"; did you mean "loadout"? (at gamemodes/typed/index.js:9)',
      'mode:typed (gamemodes/typed): "static roles.cook" has an unknown field "add"; did you mean "behaviors"? (at gamemodes/typed/index.js:9)',
      'mode:typed (gamemodes/typed): "static roles.cook" has an unknown field "look.modle"; did you mean "model"? (at gamemodes/typed/index.js:9)',
    ],
  },
  'a player who has no character yet': {
    files: mode('early', `admit(participant) { this.game.equipment.give(participant.character, 'rifle'); }`),
    says: [
      'The mode hook admit failed: Actor does not belong to this round (there is no character. Players get theirs in join, after admit and setup) (at gamemodes/early/index.js:3)',
    ],
  },
  'a participant in place of its character, and an unknown outfit': {
    files: mode(
      'mistaken',
      `  join(participant) {
    super.join(participant);
    this.game.equipment.give(participant, 'rifle');
  }
  update(dt) {
    super.update(dt);
    const [{ character }] = this.participants;
    this.game.equipment.outfit(character, 'plyer');
  }`,
    ),
    says: [
      'The mode hook join failed: Actor does not belong to this round (this is a participant: pass its "character", which it has from join on) (at gamemodes/mistaken/index.js:5)',
      'The mode hook update failed: Unknown outfit (plyer) (at gamemodes/mistaken/index.js:10)',
    ],
  },
};
