import { beforeAll, describe, expect, test } from 'vitest';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { turnShownYaw } from './motion/shownYaw.ts';
import { RenderedCharacter, STEP } from './testing/animatedCharacter.ts';
import { loadStockCharacters, registerCopy } from './testing/stockCharacters.ts';

beforeAll(loadStockCharacters);

/** Metres: a sole this close to the ground counts as planted. */
const CONTACT_TOLERANCE = 0.004;

/** Sliding speed (m/s) of the planted part of a foot, and the fraction of time that a foot is planted. */
function slide(walker: RenderedCharacter, seconds: number, input: Partial<CharacterInput>) {
  const speeds: number[] = [];
  let steps = 0;
  let onGround = 0;
  let before = [...walker.soles('L'), ...walker.soles('R')];
  for (let time = 0; time < seconds; time += STEP) {
    const now = [...walker.step(input).soles('L'), ...walker.soles('R')];
    let touches = false;
    now.forEach((point, i) => {
      const last = before[i] ?? point;
      if (point.y > CONTACT_TOLERANCE || last.y > CONTACT_TOLERANCE) return;
      touches = true;
      speeds.push(Math.hypot(point.x - last.x, point.z - last.z) / STEP);
    });
    steps++;
    if (touches) onGround++;
    before = now;
  }
  speeds.sort((a, b) => a - b);
  return {
    typical: speeds[Math.floor(speeds.length / 2)] ?? Infinity,
    worst: speeds[Math.floor(speeds.length * 0.98)] ?? Infinity,
    contact: onGround / steps,
  };
}

describe('planted feet do not slide', () => {
  test.each<[string, Partial<CharacterInput>, speed: number, contact: number]>([
    ['strolling', { moveY: 0.4 }, 1.4, 0.95],
    ['walking', { moveY: 1 }, 3.5, 0.6],
    ['walking backwards', { moveY: -1 }, 3.5, 0.6],
    ['walking sideways', { moveX: 1 }, 3.5, 0.6],
    ['sprinting', { moveY: 1, sprint: true }, 6.3, 0.4],
    ['crouching', { moveY: 1, crouch: true }, 1.9, 0.9],
  ])('%s', (_name, input, speed, contact) => {
    const walker = new RenderedCharacter(kitMap(() => {}, { size: 100 })).act(1, input);
    const result = slide(walker, 2, input);
    expect(walker.character.moveVel.length()).toBeCloseTo(speed, 0);
    expect(result.typical).toBeLessThan(0.01);
    expect(result.worst).toBeLessThan(speed * 0.05);
    expect(result.contact).toBeGreaterThan(contact);
  });
});

test.each<Partial<CharacterInput>>([{ moveY: 1 }, { moveY: -1 }, { moveX: 1 }, { moveY: -1, crouch: true }])(
  'the head stays level while walking with %j',
  (input) => {
    const walker = new RenderedCharacter(kitMap(() => {}, { size: 100 })).act(1, input);
    const heights = Array.from({ length: 60 }, () => walker.step(input).at('Head').y);
    expect(Math.max(...heights) - Math.min(...heights)).toBeLessThan(0.12);
  },
);

test.each<[Partial<CharacterInput>, Partial<CharacterInput>]>([
  [{ moveX: -1 }, { moveX: 1 }],
  [{ moveY: 1 }, { moveY: -1 }],
  [{ moveY: 1 }, { moveX: 1 }],
  [
    { moveY: 1, crouch: true },
    { moveY: -1, crouch: true },
  ],
])('nobody does the splits between %j and %j', (before, after) => {
  for (let stride = 0; stride < 1; stride += 0.1) {
    const walker = new RenderedCharacter(kitMap(() => {}, { size: 100 })).act(1 + 0.7 * stride, before);
    const hips = Array.from({ length: 40 }, () => walker.step(after).at('Body').y);
    expect(Math.min(...hips)).toBeGreaterThan(after.crouch ? 0.5 : 0.7);
  }
});

test('knees bend steadily while a runner turns round', () => {
  const run = { moveY: 1, sprint: true };
  for (let stride = 0; stride < 1; stride += 0.1) {
    const runner = new RenderedCharacter(kitMap(() => {}, { size: 100 })).act(1 + 0.7 * stride, run);
    const knee = () => runner.at('LowerLegL').sub(runner.at('Body'));
    turnShownYaw(runner.character, 0, true);
    runner.character.yaw += 3;
    for (let n = 0; n < 40; n++) {
      const before = knee();
      turnShownYaw(runner.character, STEP, true);
      runner.step(run);
      expect(knee().distanceTo(before)).toBeLessThan(0.35);
    }
  }
});

/** Treads of 0.2 m that go down to +X. */
const stairs = kitMap(() => {}, {
  heightAt: (x) => Math.max(0, Math.min(10, Math.ceil(-x / 0.32))) * 0.2,
});

test('feet find the treads of a stair, and knees bend for them', () => {
  const walker = new RenderedCharacter(stairs, -2.9);
  walker.character.yaw = -Math.PI / 2;
  const heights = new Set<number>();
  let mostBent = 0;
  for (let n = 0; n < 80; n++) {
    walker.step({ moveY: 0.5 });
    for (const side of ['L', 'R'] as const) {
      const ankle = walker.at(`Foot${side}`);
      const sole = Math.min(...walker.soles(side).map(({ y }) => y));
      const tread = walker.world.groundHeight(ankle.x, ankle.z, walker.character.pos.y);
      expect(sole).toBeGreaterThan(tread - 0.21);
      if (Math.abs(sole - tread) < 0.004) heights.add(Math.round(tread * 10) / 10);
      const [hip, knee] = [walker.at(`UpperLeg${side}`), walker.at(`LowerLeg${side}`)];
      mostBent = Math.max(mostBent, hip.sub(knee).angleTo(knee.clone().sub(ankle)));
    }
  }
  expect(walker.character.pos.y).toBeLessThan(0.7);
  expect(heights.size).toBeGreaterThan(2);
  expect(mostBent).toBeGreaterThan(1);
});

test.each([
  ['down', -3.4, -Math.PI / 2, 'casual'],
  ['up', 0.4, Math.PI / 2, 'casual'],
  ['up (imported)', 0.4, Math.PI / 2, 'imported'],
])('whoever walks %s a stair moves evenly, with the gun below the chin', (_name, x, yaw, model) => {
  registerCopy('imported');
  const walker = new RenderedCharacter(stairs, x, 0, model).hold('rifle');
  walker.character.yaw = yaw;
  walker.act(0.3);
  for (let n = 0; n < 60; n++) {
    const { y } = walker.at('Head');
    expect(Math.abs(walker.step({ moveY: 1 }).at('Head').y - y)).toBeLessThan(0.12);
    expect(walker.at('PalmR').y).toBeLessThan(walker.at('Neck').y);
  }
});

test.each(['casual', 'imported'])('%s jumps off a kerb without a leap of the gun', (model) => {
  registerCopy('imported');
  const kerb = kitMap(() => {}, { heightAt: (x) => (x < 0 ? 0.4 : 0) });
  const jumper = new RenderedCharacter(kerb, -1, 0, model).hold('rifle');
  jumper.character.yaw = -Math.PI / 2;
  jumper.act(0.1).character.jump();
  for (let n = 0; n < 60; n++) {
    const { y } = jumper.at('PalmR');
    expect(Math.abs(jumper.step({ moveY: 1, sprint: true }).at('PalmR').y - y)).toBeLessThan(0.2);
  }
});

test('whoever runs down a stair keeps the feet below the hips', () => {
  const runner = new RenderedCharacter(stairs, -3.4);
  runner.character.yaw = -Math.PI / 2;
  for (let n = 0; n < 40; n++) {
    runner.step({ moveY: 1, sprint: true });
    for (const foot of ['FootL', 'FootR'] as const)
      expect(runner.at(foot).y).toBeLessThan(runner.at('Body').y);
  }
});

test('stopping plants both feet, and turning takes steps', () => {
  const walker = new RenderedCharacter().act(1, { moveY: 1 }).act(1);
  const standing = [walker.at('FootL'), walker.at('FootR')];
  for (const foot of standing) expect(foot.distanceTo(walker.character.pos)).toBeLessThan(0.22);
  walker.act(1);
  expect(walker.at('FootL').distanceTo(standing[0] as never)).toBeLessThan(0.005);
  walker.character.yaw += 2;
  walker.act(1);
  const left = walker.at('FootL').sub(walker.character.pos);
  expect(left.x * -Math.cos(walker.character.yaw) + left.z * Math.sin(walker.character.yaw)).toBeGreaterThan(
    0.05,
  );
});

test.each([
  ['stands', 0],
  ['walks', 0.5],
])('whoever %s on something that rises is shown on it', (_name, moveY) => {
  let height = 0;
  const walker = new RenderedCharacter(kitMap(() => {}, { heightAt: () => height, size: 100 })).act(0.5);
  for (let n = 0; n < 60; n++) {
    height += 0.02;
    walker.step({ moveY });
    const soles = [...walker.soles('L'), ...walker.soles('R')].map(({ y }) => y);
    expect(Math.min(...soles) - height).toBeCloseTo(0, 1);
  }
});

test('a teleport does not cause steps', () => {
  const walker = new RenderedCharacter(kitMap(() => {}, { size: 100 })).act(0.5, { moveY: 1 });
  walker.character.pos.x += 30;
  walker.step();
  expect(walker.at('FootL').distanceTo(walker.character.pos)).toBeLessThan(0.2);
  expect(walker.at('Head').x).toBeCloseTo(walker.character.pos.x, 0);
});

test('the body of who runs up a flight of stairs rises evenly', () => {
  const heightAt = (_x: number, z: number): number => 0.2 * Math.max(0, Math.ceil((-5 - z) / 0.35));
  const map = kitMap(() => {}, { size: 100, heightAt });
  const walker = new RenderedCharacter(map).act(1.2, { moveY: 1, sprint: true });
  const heights = Array.from({ length: 60 }, () => walker.step({ moveY: 1, sprint: true }).at('Body').y);
  const rises = heights.slice(1).map((height, n) => height - Number(heights[n]));
  expect(heights.at(-1)).toBeGreaterThan(3);
  expect(Math.max(...rises)).toBeLessThan(0.2);
});

test.each([60, 240])('a body falls into the water, and wades out of it, without a leap at %i Hz', (rate) => {
  const heightAt = (_x: number, z: number): number => (z > -2 ? 1 : -4 - 0.4 * Math.min(0, 5 + z));
  const walker = new RenderedCharacter(kitMap(() => {}, { size: 100, heightAt })).act(0.2);
  walker.world.water = 0;
  const states = new Set<string>();
  const heights = Array.from({ length: 7 * rate }, () => {
    const { y } = walker.step({ moveY: 1 }, 1 / rate).at('Head');
    states.add(walker.character.state);
    return y;
  });
  const leaps = heights.slice(1).map((height, n) => Math.abs(height - Number(heights[n])));
  expect([...states, walker.character.state]).toEqual(['ground', 'air', 'swim', 'ground']);
  expect(Math.max(...leaps)).toBeLessThan(0.4);
});

test('who is put lower down stands on the ground there at once', () => {
  const walker = new RenderedCharacter(kitMap(() => {}, { size: 100, heightAt: (x) => (x < 5 ? 1.2 : 0) }));
  const height = walker.act(0.5).at('Hips').y;
  walker.character.placeOnGround({ x: 20, y: 0, z: 0 });
  expect(walker.step().at('Hips').y).toBeCloseTo(height - 1.2);
});
