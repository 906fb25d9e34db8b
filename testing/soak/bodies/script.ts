// What a scripted player presses: a few seconds of held keys and steady mouse movement, drawn at random.
import type { CharacterInput } from '#simulation/controls/characterInput.ts';

/** Keys held and the mouse moved steadily for a while. */
export interface Segment {
  readonly seconds: number;
  readonly keys: Partial<CharacterInput>;
  /** Whether the jump key is pressed in every step. */
  readonly jumps: boolean;
  /** Pixels per second. */
  readonly mouse: readonly [dx: number, dy: number];
  /** Whether the interact key is pressed as it begins. */
  readonly interacts?: boolean;
  /** Whether the player dies as it begins. */
  readonly dies?: boolean;
}

const SEGMENTS = 3;
const RIDING_SEGMENTS = 6;
/** How often a player on foot presses the interact key, mostly at doors. */
const INTERACTIONS = 0.15;
/** How many of the runs end with a death, which the player watches. */
const DEATHS = 0.2;
const GET_IN: Segment = { seconds: 0.5, keys: {}, jumps: false, mouse: [0, 0], interacts: true };
const DEATH: Segment = { seconds: 2, keys: {}, jumps: false, mouse: [0, 0], dies: true };

/** With something to drive, the player gets in, drives, and gets out. */
export function randomScript(random: () => number, isRiding: boolean): Segment[] {
  const chance = (share: number): boolean => random() < share;
  const between = (low: number, high: number): number => low + random() * (high - low);
  const segments = Array.from({ length: isRiding ? RIDING_SEGMENTS : SEGMENTS }, (): Segment => {
    const stance = random();
    const turns = chance(0.4);
    return {
      seconds: between(0.4, 1.5),
      keys: {
        moveY: chance(0.85) ? 1 : chance(0.5) ? -1 : 0,
        moveX: chance(0.3) ? (chance(0.5) ? 1 : -1) : 0,
        sprint: chance(0.5),
        crouch: stance < 0.1,
        prone: stance > 0.92,
        lean: chance(0.15) ? (chance(0.5) ? 1 : -1) : 0,
      },
      jumps: chance(0.4),
      interacts: chance(isRiding ? 0.5 : INTERACTIONS),
      mouse: turns ? [between(-1500, 1500), between(-300, 300)] : [0, 0],
    };
  });
  if (isRiding) segments.unshift(GET_IN);
  return chance(DEATHS) ? [...segments, DEATH] : segments;
}
