// Input scripts: each line says which keys are held for how many seconds.
import { CHARACTER } from '#content/stock/character.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';

export interface Line {
  readonly text: string;
  readonly seconds: number;
  readonly held: Partial<CharacterInput>;
  readonly jump: boolean;
  /** Yaw change in radians; positive is left. */
  readonly turn: number;
}

export interface Script {
  readonly x: number;
  readonly z: number;
  readonly yaw: number;
  readonly lines: readonly Line[];
}

const HELD: Readonly<Record<string, Partial<CharacterInput>>> = {
  stand: {},
  ahead: { moveY: 1 },
  back: { moveY: -1 },
  left: { moveX: -1 },
  right: { moveX: 1 },
  run: { sprint: true },
  crouch: { crouch: true },
  lie: { prone: true },
  'left-lean': { lean: -1 },
  'right-lean': { lean: 1 },
  jump: {},
};
const DIRECTIONS: Readonly<Record<string, number>> = {
  north: 0,
  west: Math.PI / 2,
  south: Math.PI,
  east: -Math.PI / 2,
};
const WORDS = Object.keys(HELD).join(', ');

/** Parses a script. Throws on the first invalid line. */
export function readScript(text: string): Script {
  let start: Omit<Script, 'lines'> | undefined;
  const lines: Line[] = [];
  for (const [n, whole] of text.split('\n').entries()) {
    const line = whole.replace(/#.*/, '').trim();
    if (line === '') continue;
    const must: (holds: boolean, problem: string) => asserts holds = (holds, problem) => {
      if (!holds) throw new Error(`Line ${n + 1}, "${line}": ${problem}`);
    };
    const [first = '', ...words] = line.split(/\s+/);
    if (first === 'from') {
      const [x, z] = words.map(Number);
      const direction = words[3] ?? '';
      must(Number.isFinite(x) && Number.isFinite(z), 'a place is two numbers');
      must(words[2] === 'face' && Object.hasOwn(DIRECTIONS, direction), 'face north, east, south or west');
      start = { x: x ?? 0, z: z ?? 0, yaw: DIRECTIONS[direction] ?? 0 };
    } else if (first === 'turn') {
      const turn = (Number(words[0]) * Math.PI) / 180;
      must(Number.isFinite(turn), 'turn by degrees, to the left');
      lines.push({ text: line, seconds: 0, held: {}, jump: false, turn });
    } else {
      const seconds = Number(first);
      must(seconds >= 0 && seconds <= 600, 'begin with the seconds that it takes');
      for (const word of words) must(Object.hasOwn(HELD, word), `"${word}" is none of ${WORDS}`);
      const held = Object.assign({}, ...words.map((word) => HELD[word])) as Partial<CharacterInput>;
      lines.push({ text: words.join(' '), seconds, held, jump: words.includes('jump'), turn: 0 });
    }
  }
  if (!start) throw new Error('A script says where it begins: "from 140 90 face south"');
  return { ...start, lines };
}

/** A controller that plays a script back on a character. */
export class ScriptController {
  readonly c: Character;
  readonly #lines: readonly Line[];
  #left = 0;
  #next = 0;

  constructor(character: Character, lines: readonly Line[]) {
    this.c = character;
    this.#lines = lines;
  }

  get isDone(): boolean {
    return this.#next >= this.#lines.length && this.#left <= 0;
  }

  /** Index of the current line. */
  get line(): number {
    return this.#next - 1;
  }

  update(dt: number): void {
    while (this.#left <= 0 && this.#next < this.#lines.length) {
      const { seconds, held, jump, turn } = this.#lines[this.#next++] as Line;
      this.#left += seconds;
      this.c.yaw += turn;
      if (seconds === 0) continue;
      this.c.input = { moveX: 0, moveY: 0, sprint: false, aim: false, crouch: false, ...held };
      if (jump) this.c.jump();
    }
    this.#left -= dt;
  }
}

/** A character's movement state as one word. */
export function activity({ state, stance, sprinting, moving, stamina }: Character): string {
  if (state !== 'ground') return state === 'swim' && stamina < CHARACTER.stamina / 4 ? 'tire' : state;
  if (stance !== 'stand') return stance;
  return sprinting ? 'run' : moving ? 'walk' : 'stand';
}
