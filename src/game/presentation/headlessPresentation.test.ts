import { expect, it } from 'vitest';
import { BOAT_TYPES } from '#content/stock/boats.ts';
import { Events } from '#core/events.ts';
import { Guard } from '#core/guard.ts';
import { V } from '#core/vector.ts';
import { HeadlessPresentation } from './headlessPresentation.ts';
import type { EffectEvents, Presentation } from './presentation.ts';

it('emits effect events, and continues when a listener fails', () => {
  const problems: string[] = [];
  const world = { events: new Events<EffectEvents>(), guard: new Guard((line) => problems.push(line)) };
  const told: unknown[] = [];
  world.events.on('effect', (effect) => told.push(effect));
  const effects = new HeadlessPresentation().effects(world);
  const place = new V(1, 2, 3);
  effects.burst(place, 'splash', 10, 1.6, 4);
  expect(told).toEqual([{ kind: 'burst', args: [place, 'splash', 10, 1.6, 4] }]);
  expect((told[0] as EffectEvents['effect']).args[0]).toBe(place);

  world.events.on('effect', () => {
    throw new Error('no line');
  });
  effects.explosion(place, 3);
  effects.update(1);
  expect([told.length, problems]).toEqual([2, ['A listener of "effect" failed: no line']]);
});

it('has transforms for seats and muzzles, and no visuals', () => {
  const presentation: Presentation = new HeadlessPresentation();
  const { group, anchors } = presentation.vehicle('tank', 0);
  presentation.root.add(group);
  group.position.set(10, 0, 0);
  group.updateMatrixWorld(true);
  expect(anchors.barrel?.getWorldPosition(new V()).toArray()).toEqual([
    10,
    expect.closeTo(1.9),
    expect.closeTo(5.95),
  ]);
  expect(presentation.boat(BOAT_TYPES.rowboat, { wood: 0, trim: 0 }).seatMeshes).toEqual([[]]);
  expect([presentation.object, presentation.door, presentation.init]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
  presentation.dispose();
  expect(presentation.root.children).toEqual([]);
});
