import { V } from '#core/vector.ts';
import type { Participant } from '#game/modes/participant.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { Intent } from '#simulation/controls/intent.ts';
import type { Waypoint } from '#simulation/navigation/straightenRoute.ts';

/** Metres: so near to a point it is reached. */
const REACHED = 0.7;
/** Seconds without getting anywhere until somebody looks for another way. */
const PATIENCE = 2;
/** Metres from which people shoot. */
const RANGE = 60;
/** Seconds between two pulls of the trigger. */
const TRIGGER = 0.25;
/** Seconds after which the way to somebody who moves is looked for anew. */
const FOLLOW = 3;

/** What a player is doing, until it is done. */
interface Errand {
  readonly goal: () => V;
  readonly target?: Participant;
  readonly done: string;
  route: readonly Waypoint[] | undefined;
  at: number;
  isAsking: boolean;
  /** Metres to the next point, at the nearest. */
  closest: number;
  stuck: number;
  age: number;
}

const STILL: Intent = { moveX: 0, moveY: 0, sprint: false, fire: false };
const eye = new V();
const chest = new V();
const next = new V();

/** Moves players by the same intents that cross a network. */
export class Errands {
  readonly #world: World;
  readonly #tell: (text: string) => void;
  readonly #errands = new Map<Participant, Errand>();

  constructor(world: World, tell: (text: string) => void) {
    this.#world = world;
    this.#tell = tell;
  }

  go(player: Participant, place: V, name: string): void {
    const goal = place.clone();
    this.#begin(player, { goal: () => goal, done: `${player.name} is at ${name}` });
  }

  attack(player: Participant, target: Participant): void {
    if (player === target) throw new Error('Nobody attacks themselves');
    const goal = () => target.character?.pos ?? this.#bodyOf(player).pos;
    this.#begin(player, { goal, target, done: `${player.name} has reached ${target.name}` });
  }

  use(player: Participant): void {
    this.#bodyOf(player);
    submit(player, { actions: ['interact'] });
  }

  end(player: Participant): void {
    this.#errands.delete(player);
    submit(player, STILL);
  }

  clear(): void {
    this.#errands.clear();
  }

  #bodyOf({ character, name }: Participant): Character {
    if (!character?.alive) throw new Error(`${name} has no living body`);
    return character;
  }

  #begin(player: Participant, errand: Pick<Errand, 'goal' | 'target' | 'done'>): void {
    this.#bodyOf(player);
    const fresh = { route: undefined, at: 0, isAsking: false, closest: Infinity, stuck: 0, age: 0 };
    this.#errands.set(player, { ...errand, ...fresh });
  }

  /** Once before each step of the world. */
  update(dt: number): void {
    for (const [player, errand] of this.#errands) {
      const { character } = player;
      const isOver = !character?.alive || (errand.target && !errand.target.alive);
      if (isOver || !this.#world.participants.includes(player)) this.end(player);
      else if (!this.#shoot(player, character, errand, dt)) this.#walk(player, character, errand, dt);
    }
  }

  /** Whether there is somebody to shoot at. */
  #shoot(player: Participant, body: Character, errand: Errand, dt: number): boolean {
    const target = errand.target?.character;
    if (!target) return false;
    body.eyeWorld(eye);
    chest.copy(target.pos).y += target.bodyHeight * 0.7;
    if (eye.distanceTo(chest) > RANGE || !this.#world.lineOfSight(eye, chest)) return false;
    const before = errand.age;
    errand.age += dt;
    const isPulling = Math.floor(before / TRIGGER) !== Math.floor(errand.age / TRIGGER);
    const [dx, dy, dz] = chest.sub(eye).toArray();
    const pitch = Math.atan2(dy, Math.hypot(dx, dz));
    submit(player, { ...STILL, yaw: Math.atan2(-dx, -dz), pitch, aim: true, fire: isPulling });
    if (body.item.ammo === 0) submit(player, { actions: ['reload'] });
    return true;
  }

  #walk(player: Participant, body: Character, errand: Errand, dt: number): void {
    const { pos } = body;
    errand.age += dt;
    const isOld = errand.target !== undefined && errand.age > FOLLOW;
    const point = errand.route?.[errand.at];
    if (!point || isOld || errand.stuck > PATIENCE) {
      submit(player, STILL);
      this.#ask(player, body, errand);
      return;
    }
    const distance = Math.hypot(point.x - pos.x, point.z - pos.z);
    if (distance < REACHED) {
      errand.at++;
      errand.closest = Infinity;
      if (errand.at < (errand.route?.length ?? 0)) return;
      this.end(player);
      this.#tell(errand.done);
      return;
    }
    errand.stuck = distance < errand.closest ? 0 : errand.stuck + dt;
    errand.closest = Math.min(errand.closest, distance);
    // Who has to open a door first waits in front of it.
    const isFree = this.#world.doors.preparePassage(body, next.copy(point as V));
    const yaw = Math.atan2(pos.x - point.x, pos.z - point.z);
    submit(player, { ...STILL, yaw, pitch: 0, moveY: isFree ? 1 : 0, sprint: true });
  }

  #ask(player: Participant, body: Character, errand: Errand): void {
    if (errand.isAsking) return;
    errand.isAsking = true;
    const { pos } = body;
    const goal = errand.goal();
    const answer = (route: readonly Waypoint[] | undefined): void => {
      if (this.#errands.get(player) !== errand) return;
      Object.assign(errand, { route, at: 0, isAsking: false, closest: Infinity, stuck: 0, age: 0 });
      if (route) return;
      this.end(player);
      this.#tell(`${player.name} finds no way there`);
    };
    const options = { fromY: pos.y, toY: goal.y, actor: body };
    this.#world.paths.request(pos.x, pos.z, goal.x, goal.z, answer, options);
  }
}

function submit({ controller }: Participant, intent: Intent): void {
  (controller as { submit?(intent: Intent): void } | undefined)?.submit?.(intent);
}
