// What a scripted player presses: a few seconds of held keys and steady mouse movement, drawn at random.

/** Keys held and the mouse moved steadily for a while. */
export interface Segment {
  readonly seconds: number;
  /** Codes as in `InputState`. The player hits the space bar again in every step. */
  readonly keys: readonly string[];
  /** Pixels per second. */
  readonly mouse: readonly [dx: number, dy: number];
  /** Whether the player dies as it begins. */
  readonly dies?: boolean;
}

export const JUMP = 'Space';
export const AIM = 'MouseRight';
export const WALK_KEYS = ['KeyW', 'KeyA', 'KeyS', 'KeyD'];

const SEGMENTS = 3;
const RIDING_SEGMENTS = 6;
/** How often each key is held in a segment; the interact key is mostly for doors. */
const CHANCES: readonly (readonly [key: string, chance: number])[] = [
  ['KeyW', 0.85],
  ['KeyS', 0.1],
  ['KeyA', 0.15],
  ['KeyD', 0.15],
  ['ShiftLeft', 0.5],
  [JUMP, 0.4],
  ['ControlLeft', 0.1],
  ['KeyP', 0.08],
  ['KeyQ', 0.08],
  ['KeyE', 0.08],
  [AIM, 0.08],
  ['KeyF', 0.15],
];
/** How often the mouse moves. */
const TURNS = 0.4;
/** How many of the runs end with a death, which the player watches. */
const DEATHS = 0.2;
const GET_IN: Segment = { seconds: 0.5, keys: ['KeyF'], mouse: [0, 0] };
const DEATH: Segment = { seconds: 2, keys: [], mouse: [0, 0], dies: true };

/** With something to drive, the player gets in, drives, and gets out. */
export function randomScript(random: () => number, isRiding: boolean): Segment[] {
  const between = (low: number, high: number): number => low + random() * (high - low);
  const segments = Array.from(
    { length: isRiding ? RIDING_SEGMENTS : SEGMENTS },
    (): Segment => ({
      seconds: between(0.4, 1.5),
      keys: CHANCES.filter(([, chance]) => random() < chance).map(([key]) => key),
      mouse: random() < TURNS ? [between(-1500, 1500), between(-300, 300)] : [0, 0],
    }),
  );
  return [...(isRiding ? [GET_IN] : []), ...segments, ...(random() < DEATHS ? [DEATH] : [])];
}
