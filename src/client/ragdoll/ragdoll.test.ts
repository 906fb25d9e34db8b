import { describe, expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import { Group } from '#scene/three.ts';
import { CORPSE_POINTS, mapPoints, POINT_NAMES } from '#simulation/corpses/body/skeleton.ts';
import { startPoints } from '#simulation/corpses/body/startPose.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { makeProceduralCharacterModel } from '../models/characters/humanoidModel.ts';
import { Ragdoll } from './ragdoll.ts';

const skinned = (): CharacterModel => makeProceduralCharacterModel(0x336699);
const boxes = (): CharacterModel => ({ group: new Group(), setHeld() {}, setLook() {}, setLean() {} });

function run(ragdoll: Ragdoll, seconds: number, rate = 60): void {
  for (let frame = 0; frame < seconds * rate; frame++) ragdoll.update(1 / rate);
}

describe.each([
  ['skinned', skinned],
  ['box', boxes],
])('a %s ragdoll', (_name, createModel) => {
  const create = (parent = new Group()) =>
    new Ragdoll(createModel(), parent, { gravity: 18, floor: () => 0 });

  it('flies equally far at every frame rate', () => {
    const [slow, fast] = [30, 144].map((rate) => {
      const ragdoll = create();
      ragdoll.push(new V(1, 0.2, 0), 9);
      run(ragdoll, 1, rate);
      return ragdoll.center(new V());
    });
    expect(slow!.x).toBeGreaterThan(1);
    expect(slow!.distanceTo(fast!)).toBeLessThan(1e-9);
  });

  it('comes to rest on the floor and sleeps until it is pushed', () => {
    const ragdoll = create();
    ragdoll.push(new V(0, 0, -1), 4);
    run(ragdoll, 12);
    expect([ragdoll.asleep, ragdoll.p.head.y, ragdoll.p.footL.y]).toEqual([
      true,
      expect.closeTo(0.2, 2),
      expect.closeTo(0.08, 2),
    ]);
    expect(POINT_NAMES.filter((name) => ragdoll.p[name].y > 0.3)).toEqual([]);
    ragdoll.push(new V(0, 1, 0), 4);
    expect(ragdoll.asleep).toBe(false);
  });

  it("only mirrors an external pose, in its parent's space, and leaves nothing behind", () => {
    const boat = new Group();
    const ragdoll = create(boat);
    const foot = ragdoll.p.footL.clone();
    boat.position.x = 10;
    ragdoll.externalPose = { head: [11, 2, 3] };
    ragdoll.push(new V(1, 0, 0), 30);
    run(ragdoll, 1);
    expect([ragdoll.p.head, ragdoll.p.footL]).toEqual([new V(1, 2, 3), foot]);
    ragdoll.dispose();
    expect(boat.children).toEqual([]);
  });
});

it('drops a short figure from the pose and height that it was drawn in, and lays it where the corpse lies', () => {
  const scale = 0.6;
  const posture = { feet: new V(), yaw: 0, crouch: 0 };
  const drawn = { pelvis: 0, footL: 0 };
  const model: CharacterModel = {
    ...boxes(),
    ragdollPoints: () => mapPoints((name) => new V(...CORPSE_POINTS[name].offset).multiplyScalar(scale)),
    detachRagdoll: () => ({
      group: new Group(),
      render: ({ pelvis, footL }) => Object.assign(drawn, { pelvis: pelvis.y, footL: footL.y }),
    }),
  };
  const ragdoll = new Ragdoll(model, new Group(), { gravity: 18, floor: () => 0 });
  const mirror = (prone: number, seconds = 0.5) => {
    const points = startPoints({ ...posture, prone });
    ragdoll.externalPose = mapPoints((name) => points[name].toArray());
    run(ragdoll, seconds);
    return points;
  };
  mirror(0, 1 / 60);
  expect(drawn.footL).toBeCloseTo(CORPSE_POINTS.footL.offset[1] * scale, 5);
  mirror(0);
  expect(drawn.pelvis).toBeCloseTo(CORPSE_POINTS.pelvis.offset[1] * scale, 5);
  expect(drawn.footL).toBeCloseTo(CORPSE_POINTS.footL.offset[1], 5);
  const lying = mirror(1);
  expect(Math.abs(drawn.pelvis - lying.pelvis.y)).toBeLessThan(0.1);
});
