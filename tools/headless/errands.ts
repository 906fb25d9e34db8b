import { V } from '#core/vector.ts';
import type { Participant } from '#game/world/participant.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { Intent } from '#simulation/controls/intent.ts';
import type { Waypoint } from '#simulation/navigation/straightenRoute.ts';

/** Metres: so near to a point it is reached. */
const REACHED = 0.7;
/** Seconds without getting anywhere until somebody looks for another way. */
const PATIENCE = 2;

/** What a player is doing, until it is done. */
interface Errand {
  readonly goal: V;
  readonly done: string;
  route: readonly Waypoint[] | undefined;
  at: number;
  isAsking: boolean;
  /** Metres to the next point, at the nearest. */
  closest: number;
  stuck: number;
}

const STILL: Intent = { moveX: 0, moveY: 0, sprint: false };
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
    this.#bodyOf(player);
    const goal = place.clone();
    const done = `${player.name} is at ${name}`;
    this.#errands.set(player, {
      goal,
      done,
      route: undefined,
      at: 0,
      isAsking: false,
      closest: Infinity,
      stuck: 0,
    });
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

  /** Once before each step of the world. */
  update(dt: number): void {
    for (const [player, errand] of this.#errands) {
      const { character } = player;
      if (character?.alive) this.#walk(player, character, errand, dt);
      else this.end(player);
    }
  }

  #walk(player: Participant, body: Character, errand: Errand, dt: number): void {
    const { pos } = body;
    const point = errand.route?.[errand.at];
    if (!point || errand.stuck > PATIENCE) {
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
    const { goal } = errand;
    const answer = (route: readonly Waypoint[] | undefined): void => {
      if (this.#errands.get(player) !== errand) return;
      Object.assign(errand, { route, at: 0, isAsking: false, closest: Infinity, stuck: 0 });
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
