import { V, yawFromDir } from '../../js/sdk/index.js';
import { GameMode } from '../../js/sdk/modes.js';
import { CapturePoint } from './capturePoint.js';
import { MotorPool } from './motorPool.js';
import { SCOREBOARD, scoreboardValues } from './scoreboard.js';
import { DEFAULT_SOLDIER, SOLDIERS } from './soldiers.js';
import { stagingStreets } from './streets.js';

const RESPAWN_SECONDS = 8;
/** Time that a capture point must be held to score one point. */
const SECONDS_PER_POINT = 5;

/** The street tiles in which a side spawns. */
const STAGING_TILES = 5;

/** Two sides spawn at their bases, then capture and hold the town's objective sites. */
export default class War extends GameMode {
  static needs = ['bases', 'objectiveSites'];
  static multiplayer = true;
  /** @type {typeof GameMode.roles} */
  static roles = SOLDIERS;
  static provides = { huds: ['war.scoreboard'] };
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
  ];
  static playerFields = ({ bases }) => [
    {
      id: 'side',
      label: 'Side',
      type: 'select',
      options: [
        { value: 'any', label: 'Where people are missing' },
        ...bases.slice(0, 2).map(({ id, label }) => ({ value: id, label })),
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
    'war.soldier': { run: 'chooseSoldier', args: [{ type: 'enum', values: Object.keys(SOLDIERS) }] },
  };

  static install(api) {
    api.ui.hud.define('war.scoreboard', SCOREBOARD);
  }

  constructor(world, options) {
    super(world, options);
    this.dayNight = true;
    this.startHour = 10;
  }

  /** @returns {ReturnType<GameMode["factions"]>} */
  factions() {
    this.sides = this.game.map.bases
      .slice(0, 2)
      .map(({ id, label, color, districts }) => ({ id, label, color, districts, streets: [], points: 0 }));
    const [first, second] = this.sides;
    return {
      [first.id]: { label: first.label, color: first.color, relations: { [second.id]: 'hostile' } },
      [second.id]: { label: second.label, color: second.color, relations: { [first.id]: 'hostile' } },
    };
  }

  setup() {
    this.places = this.game.map.objectiveSites.map((site) => new CapturePoint(site));
    const { map } = this.game;
    this.front = this.places.reduce(
      (sum, { pos }) => sum.addScaledVector(pos, 1 / this.places.length),
      new V(),
    );
    this.motorPool = new MotorPool(this.game);
    for (const side of this.sides) {
      side.streets = stagingStreets(map, side.districts, this.front, STAGING_TILES);
      this.motorPool.supply(side, this.front);
    }
    this.motorPool.parkCars(this.sides.flatMap(({ streets }) => streets));
    this.motorPool.update(0);
    this.api.ui.hud.present('war.scoreboard', {
      read: (viewer) => ({ values: scoreboardValues(this.status(viewer)) }),
    });
  }

  /** Auto-balance: a new player joins the smaller side, or their preferred one when both are equal. */
  admit(participant) {
    const { side: wanted, soldier } = participant.prefs;
    const [first, second] = this.sides;
    const lead = this.countOf(first) - this.countOf(second);
    const choice = this.sides.find(({ id }) => id === wanted) ?? first;
    participant.data.team = (lead === 0 ? choice : lead > 0 ? second : first).id;
    participant.data.soldier = Object.hasOwn(SOLDIERS, soldier) ? soldier : DEFAULT_SOLDIER;
  }

  countOf({ id }) {
    return this.participants.filter(({ data }) => data.team === id).length;
  }

  sideOf(participant) {
    return this.sides.find(({ id }) => id === participant?.data.team);
  }

  /** Takes effect at the next respawn. */
  chooseSoldier(participant, soldier) {
    participant.data.soldier = soldier;
  }

  join(participant) {
    if (participant.alive) return;
    const side = this.sideOf(participant);
    const { actors } = this.game;
    const { at, facing } = this.startFor(side);
    const soldier = this.spawnParticipant(participant, at, { team: side.id, shirt: side.color });
    if (facing) actors.face(soldier, yawFromDir(facing.x, facing.z));
    actors.equipRole(soldier, participant.data.soldier);
  }

  /** A free spot in one of the side's streets, looking along it to the front; without streets, in its districts. */
  startFor({ districts, streets }) {
    const { map, spawn, random } = this.game;
    const pick = (list) => list[Math.floor(random() * list.length)];
    const street = pick(streets);
    if (street) {
      const facing = street.toward(this.front);
      // The left lane: vehicles park on the right.
      const lane = street.beside(facing, -2);
      return { at: spawn.spread(lane, { min: 0, max: 1.5, clearance: 1 }) ?? lane, facing };
    }
    const home =
      pick(districts.flatMap((district) => map.places(district))) ?? map.start() ?? map.spawnPoints[0];
    return { at: spawn.spread(home, { min: 0, max: 8 }) ?? home, facing: undefined };
  }

  update(dt) {
    super.update(dt);
    const { match, respawns } = this.game;
    respawns.update(dt, { spawn: (participant) => this.join(participant) });
    if (match.ended) return;
    this.motorPool.update(dt);
    for (const place of this.places) this.updateCapture(place, dt);
    this.checkVictory();
  }

  updateCapture(place, dt) {
    const headCounts = new Map();
    for (const { character } of this.livingParticipants) {
      if (place.contains(character.pos))
        headCounts.set(character.team, (headCounts.get(character.team) ?? 0) + 1);
    }
    const before = this.labelOf(place.owner);
    const outcome = place.update(dt, headCounts);
    if (outcome === 'taken') this.announce(`${this.labelOf(place.owner)} holds ${place.label}`);
    if (outcome === 'lost') this.announce(`${before} has lost ${place.label}`);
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

  onDeath(character) {
    const { match, respawns, actors, scores } = this.game;
    const participant = match.participantOf(character);
    if (participant) respawns.schedule(participant, RESPAWN_SECONDS);
    const attacker = actors.attacker(character);
    const killer = attacker && this.sides.find(({ id }) => id === attacker.team && id !== character.team);
    if (!killer) {
      this.announce(`${character.name} died`);
      return;
    }
    killer.points++;
    scores.add(attacker, 1);
    this.announce(`${attacker.name} killed ${character.name}`);
  }

  announce(text) {
    this.game.chat.send({ name: 'War', text });
  }

  labelOf(id) {
    return this.sides.find((side) => side.id === id)?.label;
  }

  status(viewer) {
    const { respawns } = this.game;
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
      places: this.places.map(({ id, label, owner, side, progress }) => ({
        id,
        label,
        owner,
        side,
        progress,
      })),
      remaining: this.remaining,
      here: place && this.describe(place),
      respawnIn: viewer && respawns.remaining(viewer),
    };
  }

  describe({ label, owner, side, progress }) {
    if (owner && progress === 1) return `${label}: held by ${this.labelOf(owner)}`;
    return side ? `${label}: ${this.labelOf(side)} ${Math.round(progress * 100)}%` : `${label}: free`;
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

  endScreen(result, winner) {
    const [first, second] = this.sides;
    const points = `${first.label} ${Math.floor(first.points)} : ${Math.floor(second.points)} ${second.label}`;
    return {
      title: result === 'draw' ? 'Nobody has won' : `${winner?.label ?? 'Nobody'} has won`,
      text: `${points} · Click or press R for the menu.`,
    };
  }
}
