import { flatDistance, V, yawFromDir } from '../../js/sdk/index.js';
import { GameMode } from '../../js/sdk/modes.js';
import { Army } from './army.js';
import { CapturePoint } from './capturePoint.js';
import { ChatNews } from './chatNews.js';
import { Choices } from './choices.js';
import { addHit, describeHits } from './hits.js';
import { WarHud } from './hud/warHud.js';
import { MotorPool } from './motorPool.js';
import { farPlayers, nameTag } from './nameTags.js';
import { addToRecord, describeRecord, guideFor } from './records.js';
import { offerSeat } from './seats.js';
import { NPC_SOLDIERS, SOLDIERS } from './soldiers.js';
import { STAGING_TILES, startForPlayer } from './starts.js';
import { homeStreets, nearestFirst, straightStreets } from './streets.js';

const RESPAWN_SECONDS = 8;
/** The least time that the class picker shows, however long the player stays on the death screen. */
const PICKER_SECONDS = 4;
/** Time that a capture point must be held to score one point. */
const SECONDS_PER_POINT = 5;

/** Vehicles go to random spots this close to a place if no street is as near, except those where they start. */
const APPROACH_METRES = 45;

/** How long the HUD says that a place was captured. */
const CAPTURED_SECONDS = 5;

const RESULTS = { win: 'Victory', lose: 'Defeat', draw: 'Draw' };

/** 0xRRGGBB. */
const SIDE_COLORS = [0x3d6fb3, 0xc8553d];

/**
 * The sides of a map. Its bases may have nothing but their districts.
 *
 * @param {GameMode["game"]["map"]["bases"]} bases
 */
const sidesOf = (bases) =>
  bases.slice(0, 2).map((base, index) => {
    const number = index + 1;
    const { id = `side-${number}`, label = base.id ?? `Side ${number}`, color = SIDE_COLORS[index] } = base;
    return { id, label, color, districts: base.districts };
  });

/** Two sides spawn at their bases, then capture and hold the town's objective sites. */
export default class War extends GameMode {
  static needs = ['bases', 'objectiveSites'];
  static multiplayer = true;
  /** Every first hit among the soldiers would raise a banner. */
  static provocationAnnouncements = false;
  static deathPresentation = { sound: false };
  /** The game's public channel keeps what the dead write from the living, but here they are soon back. */
  static communication = { textDefault: 'mode.war.all' };
  /** @type {typeof GameMode.roles} */
  static roles = { ...SOLDIERS, ...NPC_SOLDIERS };
  static Hud = WarHud;
  /** @type {typeof GameMode.sessionFields} */
  static sessionFields = [
    {
      id: 'points',
      label: 'Points to win',
      type: 'number',
      path: 'points',
      min: 10,
      max: 1000,
      step: 10,
      default: 300,
    },
    { id: 'minutes', label: 'Minutes', type: 'number', path: 'minutes', min: 1, max: 60, default: 20 },
    {
      id: 'soldiers',
      label: 'Soldiers on each side',
      type: 'number',
      path: 'soldiers',
      min: 0,
      max: 32,
      step: 1,
      default: 12,
    },
    {
      id: 'civilians',
      label: 'Civilians',
      type: 'number',
      path: 'civilians',
      min: 0,
      max: 60,
      step: 1,
      default: 24,
    },
  ];
  static playerFields = ({ bases }) => [
    {
      id: 'side',
      label: 'Side',
      type: 'select',
      command: 'war.side',
      options: [
        { value: 'any', label: 'Smaller side' },
        ...sidesOf(bases).map(({ id, label }) => ({ value: id, label })),
      ],
    },
    {
      id: 'soldier',
      label: 'Fight as',
      type: 'select',
      command: 'war.soldier',
      options: Object.entries(SOLDIERS).map(([value, { label }]) => ({ value, label })),
    },
  ];
  /** @type {typeof GameMode.commands} */
  static commands = {
    'war.side': { run: 'chooseSide', args: ['id'] },
    'war.soldier': { run: 'chooseSoldier', args: [{ type: 'enum', values: Object.keys(SOLDIERS) }] },
  };

  constructor(world, options) {
    super(world, options);
    this.dayNight = true;
    // An hour takes a minute, so a round of 20 minutes ends in the night.
    this.startHour = 7;
    this.choices = new Choices(this);
    /** The latest captures of places. */
    this.captured = [];
  }

  /** @returns {ReturnType<GameMode["factions"]>} */
  factions() {
    this.sides = sidesOf(this.game.map.bases).map((side) => ({
      ...side,
      home: [],
      streets: [],
      points: 0,
    }));
    const [first, second] = this.sides;
    return {
      [first.id]: { label: first.label, color: first.color, relations: { [second.id]: 'hostile' } },
      [second.id]: { label: second.label, color: second.color, relations: { [first.id]: 'hostile' } },
    };
  }

  setup() {
    const channels = this.sides.map(({ id, label }) => ({ id, label, team: id }));
    this.game.voice.configure({ channels });
    this.game.chat.channels.define('all', { label: 'All', lateHistory: true });
    this.news = new ChatNews(this, 'War');
    this.places = this.game.map.objectiveSites.map((site, index) => new CapturePoint(site, index));
    const { map } = this.game;
    this.front = this.places.reduce(
      (sum, { pos }) => sum.addScaledVector(pos, 1 / this.places.length),
      new V(),
    );
    this.streets = straightStreets(map);
    this.motorPool = new MotorPool(this.game, this.sides);
    for (const side of this.sides) {
      side.home = homeStreets(map, side.districts, this.front);
      side.streets = side.home.slice(0, STAGING_TILES);
      this.motorPool.supply(side, this.front);
    }
    const starts = this.sides.flatMap(({ streets }) => streets);
    const others = this.streets.filter(({ pos }) => !starts.some((start) => start.pos.equals(pos)));
    this.approaches = new Map(
      this.places.map((place) => {
        const pos = nearestFirst(others, place.pos)[0]?.pos;
        return [place, pos && flatDistance(pos, place.pos) < APPROACH_METRES ? pos : undefined];
      }),
    );
    this.motorPool.parkCars(starts);
    this.motorPool.update(0);
    this.populate();
  }

  /** The soldiers on each side, players included. */
  get armySize() {
    return this.game.npc.hasRole('soldier') ? Number(this.settings.soldiers) : 0;
  }

  /** Raises both armies and fills the town with civilians, as far as the installed addons have the roles. */
  populate() {
    const { npc, map, random } = this.game;
    this.armies = this.sides.map((side) => new Army(this, side, this.armySize));
    const spots = npc.hasRole('civilian') ? map.interest : [];
    for (let left = Number(this.settings.civilians); left > 0 && spots.length > 0; left--) {
      const [at] = spots.splice(Math.floor(random() * spots.length), 1);
      npc.spawn({ role: 'civilian', at, name: 'a civilian' });
    }
  }

  /**
   * Vehicles head for the street next to their crew's objective, or else for a random spot around it: it may itself be
   * behind walls, or have no room for them.
   */
  pickGoal(character) {
    if (this.motorPool.waitsForPlayer(character.vehicle)) return character.pos;
    const objective = this.armies.map((army) => army.objectiveOf(character)).find(Boolean);
    if (!objective) return super.pickGoal(character);
    const around = { min: 0, max: APPROACH_METRES };
    return this.approaches.get(objective) ?? this.game.spawn.spread(objective.pos, around) ?? objective.pos;
  }

  interaction(character) {
    return offerSeat(this, character);
  }

  admit(participant) {
    this.choices.read(participant);
  }

  countOf({ id }) {
    return this.participants.filter(({ data }) => data.team === id).length;
  }

  sideOf(participant) {
    return this.sides.find(({ id }) => id === participant?.data.team);
  }

  chooseSide(participant, side) {
    const { choices } = this;
    choices.chooseSide(participant, side);
    const { team, nextTeam } = participant.data;
    if (choices.isLate(participant) || (team !== nextTeam && choices.canSwitch(participant)))
      this.start(participant);
  }

  chooseSoldier(participant, soldier) {
    this.choices.chooseSoldier(participant, soldier);
    if (this.choices.isLate(participant)) this.start(participant);
  }

  join(participant) {
    if (!participant.alive) this.start(participant);
  }

  onConnectionLost(participant, hasLeft) {
    if (!hasLeft) this.news.awaitReturn(participant);
    return true;
  }

  /** Begins a player's next life. */
  start(participant) {
    const { alive, character } = participant;
    this.choices.apply(participant);
    const side = this.sideOf(participant);
    const { actors } = this.game;
    const { at, facing } = startForPlayer(this, side, this.goalOf(side, alive ? undefined : character?.pos));
    const soldier = this.spawnParticipant(participant, at, { team: side.id, shirt: side.color });
    if (facing) actors.face(soldier, yawFromDir(facing.x, facing.z));
    actors.equipRole(soldier, participant.data.soldier);
  }

  /** The place that a side has yet to take nearest to a point. */
  goalOf({ id }, point) {
    const open = this.places.filter((place) => !place.isHeldBy(id));
    return point && nearestFirst(open, point)[0];
  }

  update(dt) {
    super.update(dt);
    const { match, respawns } = this.game;
    respawns.update(dt, { spawn: (participant) => this.join(participant) });
    this.captured = this.captured.filter(({ time }) => this.time - time < CAPTURED_SECONDS);
    if (match.ended) return;
    this.motorPool.update(dt);
    for (const army of this.armies) army.update(dt);
    const fighters = this.game.actors.all({ alive: true }).filter(({ team }) => this.labelOf(team));
    for (const place of this.places) this.updateCapture(place, fighters, dt);
    this.checkVictory();
  }

  updateCapture(place, fighters, dt) {
    const headCounts = new Map();
    for (const character of fighters) {
      if (place.contains(character.pos))
        headCounts.set(character.team, (headCounts.get(character.team) ?? 0) + 1);
    }
    if (place.update(dt, headCounts)) {
      this.captured.push({ place: place.label, side: place.owner, time: this.time });
      for (const participant of this.participants) {
        const { alive, team, character } = participant;
        if (alive && team === place.owner && place.contains(character.pos))
          addToRecord(participant, 'captures');
      }
    }
    const owner = this.sides.find(({ id }) => id === place.owner);
    if (owner) owner.points += dt / SECONDS_PER_POINT;
  }

  get remaining() {
    return Math.max(0, Number(this.settings.minutes) * 60 - this.time);
  }

  checkVictory() {
    const [leader, other] = [...this.sides].sort((a, b) => b.points - a.points);
    if (leader.points < Number(this.settings.points) && this.remaining > 0) return;
    const isDraw = Math.floor(leader.points) === Math.floor(other.points);
    if (isDraw) this.game.match.finish('draw');
    else this.game.match.finish('over', { id: leader.id, label: leader.label });
  }

  onHurt(target, _attacker, { dir }) {
    const participant = this.game.match.participantOf(target);
    if (participant && dir) addHit(participant, dir, this.time);
  }

  onDeath(character) {
    const { match, respawns, actors, scores } = this.game;
    const participant = match.participantOf(character);
    if (participant) respawns.schedule(participant, RESPAWN_SECONDS);
    const attacker = actors.attacker(character);
    // The attacker may have left the round since its hit; its side still scores.
    const isPresent = actors.has(attacker);
    const killerPlayer = isPresent && match.participantOf(attacker);
    const isEnemy = attacker && attacker.team !== character.team && this.labelOf(character.team);
    const killer = isEnemy && this.sides.find(({ id }) => id === attacker.team);
    if (!match.ended) {
      if (participant) addToRecord(participant, 'deaths');
      if (killer && killerPlayer) addToRecord(killerPlayer, 'kills');
    }
    if (killer) {
      // The result has been decided by these points.
      if (!match.ended) killer.points++;
      if (isPresent) scores.add(attacker, 1);
    }
    // Deaths among NPCs would flood the chat.
    if (!participant && !killerPlayer) return;
    // The local player's name is "You".
    const victim = character.name === 'You' ? 'you' : character.name;
    this.news.say(killer ? `${attacker.name} killed ${victim}` : `${character.name} died`);
  }

  onDeathContinue(participant) {
    const { respawns } = this.game;
    if (respawns.remaining(participant) < PICKER_SECONDS) respawns.schedule(participant, PICKER_SECONDS);
  }

  labelOf(id) {
    return this.sides.find((side) => side.id === id)?.label;
  }

  status(viewer) {
    const { respawns, match } = this.game;
    const respawnIn = viewer && !match.ended ? respawns.remaining(viewer) : undefined;
    const body = viewer?.character;
    const place = body?.alive ? this.places.find((one) => one.contains(body.pos)) : undefined;
    return {
      side: viewer?.data.team,
      sides: this.sides.map(({ id, label, color, points }) => ({
        id,
        label,
        color,
        points: Math.floor(points),
      })),
      places: this.places.map(({ id, label, pos, owner, side, progress }) => ({
        id,
        label,
        pos: { x: pos.x, y: pos.y, z: pos.z },
        owner,
        side,
        progress,
      })),
      remaining: this.remaining,
      here: place && this.describe(place),
      hereId: place?.id,
      goal: Number(this.settings.points),
      ...(viewer && this.choices.describe(viewer)),
      guide: viewer && guideFor(viewer),
      captured: this.captured,
      farPlayers: viewer ? farPlayers(this, viewer) : [],
      hits: body?.alive ? describeHits(viewer, this.time) : [],
      guns: this.gunsOf(body),
      respawnIn,
      // Frees the cursor for the class picker.
      choosing: respawnIn !== undefined,
      scoreboard: {
        score: this.describeScore(viewer),
        players: this.participants.map((participant) => ({
          id: participant.id,
          text: `${this.labelOf(participant.data.team)} · ${describeRecord(participant)}`,
        })),
      },
    };
  }

  /** The guns that the fire action fires in a character's seat. The HUD itself explains secondary ones. */
  gunsOf(character) {
    const { vehicle, vseat } = character ?? {};
    const seat = character?.inVehicle && vehicle.seats[vseat];
    if (!seat) return [];
    return seat.weapons
      .filter(({ def }) => !def.secondary)
      .map((weapon) => ({
        name: weapon.def.name,
        // A tank's turret turns to any side, but takes its time.
        isBlocked: vehicle.kind === 'heli' && !vehicle.canFire(seat, weapon),
      }));
  }

  tag(character, viewer) {
    return nameTag(character, viewer);
  }

  describe({ label, owner, side, progress }) {
    if (owner && progress === 1) return `${label}: held by ${this.labelOf(owner)}`;
    return side ? `${label}: ${this.labelOf(side)} ${Math.round(progress * 100)}%` : `${label}: free`;
  }

  /** The viewer's side comes first, as in the HUD. */
  describeScore(viewer) {
    const [own, other] = viewer?.data.team === this.sides[1].id ? this.sides.toReversed() : this.sides;
    return `${own.label} ${Math.floor(own.points)} : ${Math.floor(other.points)} ${other.label}`;
  }

  matchState() {
    return {
      remaining: this.remaining,
      teams: this.sides.map(({ id, points }) => ({ id, kills: Math.floor(points) })),
    };
  }

  resultFor(participant) {
    const { result, winner } = this.game.match;
    if (result !== 'over') return result;
    return typeof winner === 'object' && this.sideOf(participant)?.id === winner?.id ? 'win' : 'lose';
  }

  endScreen(result, winner, viewer) {
    return {
      title: RESULTS[result] ?? `${winner?.label ?? 'Nobody'} has won`,
      text: [this.describeScore(viewer), viewer && describeRecord(viewer)].filter(Boolean).join('\n'),
    };
  }
}
