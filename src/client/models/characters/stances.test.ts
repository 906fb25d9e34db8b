// The drawn body against the simulation's: what one aims at can be hit, and nothing reaches into the ground.
import { beforeAll, describe, expect, test } from 'vitest';
import type { MeleeDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { Box3, Mesh, SkinnedMesh } from '#scene/three.ts';
import { hitZone } from '#simulation/combat/hitZones.ts';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { RenderedCharacter, STEP } from './testing/animatedCharacter.ts';
import { loadStockCharacters, registerCopy } from './testing/stockCharacters.ts';

beforeAll(async () => {
  await loadStockCharacters();
  registerCopy('imported', { rig: 'humanoid-v1' });
});

const swimmer = (variation: number): RenderedCharacter => {
  const body = new RenderedCharacter(
    kitMap(() => {}, { heightAt: () => -5 }),
    0,
    variation,
  );
  body.world.water = 0;
  body.character.setState('swim');
  return body;
};

describe('the drawn head lies in the hitbox, and most of it in the head zone', () => {
  test.each<[string, Partial<CharacterInput>, isSwimming?: boolean]>([
    ['standing', {}],
    ['sprinting', { moveY: 1, sprint: true }],
    ['leaning', { lean: 1 }],
    ['crouching', { crouch: true }],
    ['sneaking', { crouch: true, moveY: 1 }],
    ['sneaking sideways', { crouch: true, moveX: 1 }],
    ['lying', { prone: true }],
    ['crawling', { prone: true, moveY: 1 }],
    ['treading water', {}, true],
    ['swimming', { moveY: 1 }, true],
  ])('%s', (_name, input, isSwimming) => {
    for (const variation of [0, 1, 2]) {
      const body = isSwimming ? swimmer(variation) : new RenderedCharacter(undefined, 0, variation);
      const head = body.act(1.5, input).vertices('Head');
      const inside = head.filter((point) => body.character.hitTest(point));
      expect(inside.length / head.length, `variation ${variation}`).toBeGreaterThan(0.9);
      const inZone = head.filter((point) => hitZone(body.character, point) === 'head');
      expect(inZone.length / head.length, `variation ${variation}`).toBeGreaterThan(isSwimming ? 0.25 : 0.5);
    }
  });

  test.each([-0.4, 0.4])('lying on a slope of %d', (slope) => {
    const hillside = kitMap(() => {}, { heightAt: (_x, z) => slope * z });
    const body = new RenderedCharacter(hillside).act(1.5, { prone: true });
    const head = body.vertices('Head');
    expect(head.filter((point) => body.character.hitTest(point)).length / head.length).toBeGreaterThan(0.9);
  });
});

describe.each(['casual', 'imported'])('%s: nothing of who lies reaches into the ground', (modelId) => {
  test.each(['grenade', 'bat', 'healTool', 'spawnTool', 'rifle'])('with %s', (item) => {
    const body = new RenderedCharacter(undefined, 0, 0, modelId).hold(item).act(1.2, { prone: true });
    for (const moveY of [0, 1, 1, 1, 1]) {
      body.act(0.2, { prone: true, moveY });
      expect(Math.min(...body.vertices().map(({ y }) => y))).toBeGreaterThan(-0.06);
    }
  });
});

test.each<[string, Partial<CharacterInput>]>([
  ['casual', { crouch: true }],
  ['casual', { prone: true }],
  ['imported', { crouch: true }],
  ['imported', { prone: true }],
])('%s reloads with both hands between the ground and the neck: %o', (modelId, input) => {
  const body = new RenderedCharacter(undefined, 0, 0, modelId).hold('rifle').act(1.2, input);
  for (let reloadT = 2.5; reloadT > 0; reloadT -= 0.1) {
    body.character.reloadT = reloadT;
    body.draw();
    for (const hand of ['PalmL', 'PalmR'] as const) {
      expect(body.at(hand).y, `${hand}, ${reloadT} s left`).toBeGreaterThan(-0.05);
      expect(body.at(hand).y, `${hand}, ${reloadT} s left`).toBeLessThan(body.at('Neck').y);
    }
  }
});

test.each(['casual', 'imported'])('%s leans, and starts to run without a snap of head or gun', (modelId) => {
  const body = new RenderedCharacter(undefined, 0, 0, modelId).hold('rifle').act(1, { lean: 1 });
  const leaning = [body.at('Head'), body.at('PalmR')];
  body.step({ moveY: 1, sprint: true });
  expect(body.character.lean).toBe(0);
  expect(leaning[0]?.distanceTo(body.at('Head'))).toBeLessThan(0.2);
  expect(leaning[1]?.distanceTo(body.at('PalmR'))).toBeLessThan(0.2);
});

test.each(['casual', 'imported'])('%s sits in a vehicle at once, and stands beside it at once', (modelId) => {
  const body = new RenderedCharacter(undefined, 0, 0, modelId).act(0.5);
  for (const state of ['vehicle', 'ground'] as const) {
    body.character.setState(state);
    const [head, foot] = [body.draw().at('Head'), body.at('FootL')];
    for (let n = 0; n < 30; n++) body.draw();
    expect(body.at('Head').distanceTo(head), state).toBeLessThan(0.03);
    expect(body.at('FootL').distanceTo(foot), state).toBeLessThan(0.03);
  }
});

describe.each(['knife', 'katana', 'bat'])('a %s', (id) => {
  const def = ITEMS[id] as MeleeDefinition;
  /** Strikes until the hit lands, and returns the weapon's bounds relative to the feet. */
  const strike = (body: RenderedCharacter, input: Partial<CharacterInput> = {}): Box3 => {
    body.hold(id).act(1.2, input);
    for (let t = 0; t <= def.hitAt; t += STEP) {
      body.character.swing = { def, t, hit: true };
      body.step(input);
    }
    const bounds = new Box3();
    body.model.group.traverseVisible((node) => {
      if (node instanceof Mesh && !(node instanceof SkinnedMesh)) bounds.expandByObject(node);
    });
    return bounds.translate(body.character.pos.clone().negate());
  };

  test.each<[string, Partial<CharacterInput>, isSwimming?: boolean]>([
    ['standing', {}],
    ['sprinting', { moveY: 1, sprint: true }],
    ['crouching', { crouch: true }],
    ['lying', { prone: true }],
    ['treading water', {}, true],
    ['swimming', { moveY: 1 }, true],
  ])('is ahead when it hits, %s', (_name, input, isSwimming) => {
    const body = isSwimming ? swimmer(0) : new RenderedCharacter();
    expect(strike(body, input).min.z).toBeLessThan(-0.55);
  });

  test('misses the knees of whoever swings it in a crouch', () => {
    const body = new RenderedCharacter().hold(id).act(1.2, { crouch: true });
    for (let t = 0; t < def.swing; t += STEP) {
      body.character.swing = { def, t, hit: true };
      body.step({ crouch: true });
      expect(body.at('PalmR').distanceTo(body.at('LowerLegL')), `${t} s`).toBeGreaterThan(0.2);
    }
  });

  test('reaches down to somebody who lies, while the head stays in the hitbox', () => {
    const body = new RenderedCharacter();
    body.character.pitch = -0.7;
    expect(strike(body).min.y).toBeLessThan(0.8);
    const head = body.vertices('Head');
    expect(head.filter((point) => body.character.hitTest(point)).length / head.length).toBeGreaterThan(0.9);
  });
});
