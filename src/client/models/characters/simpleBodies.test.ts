import { expect, test } from 'vitest';
import { Box3, Object3D } from '#scene/three.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { proceduralBodyModel } from './creatureBody.ts';
import { type PosedLimbs, pose } from './pose.ts';
import { RenderedCharacter } from './testing/animatedCharacter.ts';

const limbs = (): PosedLimbs => ({
  legL: new Object3D(),
  legR: new Object3D(),
  armL: new Object3D(),
  armR: new Object3D(),
});

const H = Math.PI / 2;
test.each<[string, (at: PosedLimbs) => void, ...expected: (number | undefined)[]]>([
  ['stands', (at) => pose.stand(at), 0, 0, 0, 0],
  ['walks', (at) => pose.stand(at, H), 0.5, -0.5, -0.3, 0.3],
  ['throws as it walks', (at) => pose.stand(at, H, 0.5), 0.5, -0.5, -0.3, -1.4],
  ['sits', (at) => pose.seated(at, 1, false), -H, -H, -1.1, -1.1],
  ['rows', (at) => pose.seated(at, Math.PI / 8, true), -H, -H, -0.65, -0.65],
  ['jumps', (at) => pose.air(at), -0.4, 0.2, -2.2, -2.2],
  ['swims', (at) => pose.swim(at, 0), 0, 0, -2.6, -2.6 + 0.5 * Math.sin(2)],
  ['is dead', (at) => pose.dead(at), 0.1, -0.1, -0.4, 0.3],
  ['holds a blade', (at) => pose.hold(at, 'melee'), 0, 0, -0.3, -0.9],
  ['raises it', (at) => pose.hold(at, 'melee', 0, false, 0.3), 0, 0, -0.3, -2.8],
  ['has struck', (at) => pose.hold(at, 'melee', 0, false, 0.7), 0, 0, -0.3, -0.4],
  ['aims', (at) => pose.hold(at, 'gun', 1), 0, 0, -1.3, -H + 0.5],
  ['reloads', (at) => pose.hold(at, 'gun', 0, true), 0, 0, -0.9, -0.7],
  ['holds something else', (at) => pose.hold(at, 'tool'), 0, 0, 0, 0],
  ['sits around', (at) => pose.activity.sit.apply(at, 0, 0), -H, -H, -0.35, -0.35],
  ['surrenders', (at) => pose.activity.hands.apply(at, 0, 0), 0, 0, -3, -3],
])('a simple body %s', (_name, take, ...expected) => {
  const at = limbs();
  take(at);
  const turned = [at.legL, at.legR, at.armL, at.armR].map(({ rotation }) => rotation.x);
  turned.forEach((angle, i) => {
    expect(angle).toBeCloseTo(expected[i] ?? 0);
  });
});

test('a body of boxes walks on its limbs, strikes with the first, and falls on its side', () => {
  const { character } = new RenderedCharacter();
  const model = proceduralBodyModel({
    parts: [
      { at: [0, 1, 0], size: [1.08, 1, 2], color: 0x123456 },
      { at: [0, 1, 1], size: [0.2, 1, 0.2], color: 0x123456, gait: 0 },
      { at: [0, 1, -1], size: [0.2, 1, 0.2], color: 0x123456, gait: Math.PI, shape: 'sphere' },
    ],
  });
  const root = model.group.children[0] as Object3D;
  const [, front, back] = root.children as [Object3D, Object3D, Object3D];
  character.moving = true;
  character.walkPhase = H;
  model.updateAnimation?.(0.1, character, 0);
  expect([front.rotation.x, back.rotation.x]).toEqual([0.55, expect.closeTo(-0.55)]);
  character.swing = { t: 0.5, hit: true, def: { swing: 1 } as never };
  model.updateAnimation?.(0.1, character, 0);
  expect(front.rotation.x).toBeCloseTo(-1.1);
  character.setState('dead');
  model.updateAnimation?.(0.1, character, 0);
  expect(root.rotation.z).toBeCloseTo(0);
  character.stateT = 1;
  model.updateAnimation?.(0.1, character, 0);
  expect([front.rotation.x, root.rotation.z, root.position.y]).toEqual([0, -H, expect.closeTo(0.6)]);
});

test('a dead body of boxes lies along a slope', () => {
  const hill = kitMap(() => {}, { heightAt: (x, z) => 0.3 * x - 0.4 * z });
  const { character } = new RenderedCharacter(hill);
  const model = proceduralBodyModel({ parts: [{ at: [0, 1, 0], size: [1, 1, 2], color: 0x123456 }] });
  const root = model.group.children[0] as Object3D;
  model.updateAnimation?.(0.1, character, 0);
  expect(root.rotation.x).toBeCloseTo(0);
  character.setState('dead');
  character.stateT = 1;
  model.updateAnimation?.(0.1, character, 0);
  expect(root.rotation.x).toBeCloseTo(-Math.atan(0.4));
  expect(root.rotation.z).toBeCloseTo(-Math.PI / 2 - Math.atan(0.3));
});

test.each<[string, Parameters<typeof proceduralBodyModel>[0]['parts'][number], number]>([
  ['narrow', { at: [0, 0.3, 0], size: [0.2, 0.3, 0.8], color: 0 }, 0.012],
  ['wide', { at: [0, 1, 0], size: [3, 1, 3], color: 0 }, 0.06],
  ['round', { at: [0, 1, 0], size: [0.4, 0.4, 0.4], color: 0, shape: 'sphere' }, 0.048],
  ['lopsided', { at: [-1, 1, 0], size: [0.4, 1, 1], offset: [0.3, 0, 0], color: 0 }, 0.024],
])('a %s body that is found dead lies on the ground', (_name, part, clearance) => {
  const { character } = new RenderedCharacter();
  const model = proceduralBodyModel({ parts: [part] });
  character.setState('dead');
  Object.assign(character, { corpse: { createdAt: -1 } });
  model.updateAnimation?.(0.1, character, 0);
  expect(new Box3().setFromObject(model.group).min.y).toBeCloseTo(clearance);
});
