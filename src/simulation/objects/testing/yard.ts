// A yard in front of a wall: a gate, a switch for the lamp above it, and crates around a fuel drum.
import type { AuthoredObject } from '#content/definitions/objects/objectDefinition.ts';
import { BUILTIN_OBJECTS } from '#content/definitions/objects/objectDefinitions.ts';
import type { Kit } from '../../map/kit.ts';
import type { ObjectSystem } from '../objectSystem.ts';

const GATE: AuthoredObject = {
  label: 'Gate',
  size: [1.08, 2.15, 0.1],
  color: 0xb85c3e,
  components: { door: {} },
};

/** At half health it starts a one-second fuse. */
const DRUM: AuthoredObject = {
  label: 'Fuel drum',
  size: [0.6, 0.9, 0.6],
  color: 0xd0402d,
  physics: { mode: 'dynamic', mass: 40 },
  components: {
    health: { maximum: 40 },
    timer: { duration: 1 },
    explosion: { damage: 136, radius: 4, push: 160 },
  },
  behavior: {
    version: 1,
    rules: [
      {
        id: 'leak',
        event: 'object.damaged',
        conditions: [{ type: 'healthBelow', value: 20 }],
        actions: [{ type: 'startTimer', name: 'fuse' }],
      },
      {
        id: 'burst',
        event: 'object.timerFinished',
        conditions: [{ type: 'timerName', value: 'fuse' }],
        actions: [{ type: 'explode' }, { type: 'remove' }],
      },
    ],
  },
};

export function buildYard(kit: Kit): void {
  const wall = { color: 0xecdcbc, solid: true };
  for (const side of [-1, 1]) kit.box(side * 3.3, 1.5, 0, 5.5, 3, 0.3, wall);
  kit.box(0, 2.6, 0, 1.12, 0.8, 0.28, wall);
}

export function furnishYard(objects: ObjectSystem) {
  const { 'engine.button': button, 'engine.lamp': lamp, 'engine.crate': crate } = BUILTIN_OBJECTS;
  const gate = objects.create(GATE, { position: [0, 1.08, 0] });
  const toggle = objects.create(button, { position: [0.95, 1.4, 0.23] });
  const light = objects.create(lamp, { position: [0, 2.6, 0.34] });
  objects.freeze(light);
  objects.connect(toggle, light);
  const drum = objects.create(DRUM, { position: [-3.1, 0.46, 3.4] });
  const crates = [0, 1, 2].flatMap((row) =>
    Array.from({ length: 3 - row }, (_, n) =>
      objects.create(crate, { position: [-4.2 + n * 1.06 + row * 0.53, 0.5 + row * 1.01, 1.6] }),
    ),
  );
  return { gate, toggle, light, drum, crates };
}
