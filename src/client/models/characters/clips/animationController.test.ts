import { describe, expect, test } from 'vitest';
import { AnimationClip, Bone, Group, VectorKeyframeTrack } from '#scene/three.ts';
import { AnimationController } from './animationController.ts';
import { type AnimationState, STANDING } from './animationState.ts';
import { characterAction } from './characterAction.ts';
import { inPlaceClip } from './inPlaceClip.ts';

const bone = (name: string): Bone => Object.assign(new Bone(), { name });
const moving = (name: string, node: string, ...values: number[]) =>
  new AnimationClip(name, 1, [new VectorKeyframeTrack(`${node}.position`, [0, 1], values)]);
const valuesOf = ({ tracks }: AnimationClip) => [...tracks[0]!.values].map((value) => +value.toFixed(4));

test.each<[Partial<AnimationState>, string]>([
  [{ state: 'drown', alive: false }, 'idle'],
  [{ state: 'dead', alive: false }, 'death'],
  [{ state: 'seat', moving: true }, 'sit'],
  [{ activity: 'sit', moving: true }, 'walk'],
  [{ state: 'air', swing: {} }, 'jump'],
  [{ state: 'air', moving: true }, 'runningJump'],
  [{ swing: {}, item: { id: 'katana', def: { kind: 'melee' } } }, 'slash'],
  [{ swingPhase: 0, moving: true }, 'punch'],
  [{ activity: 'clap' }, 'clap'],
  [{ moving: true, sprinting: true }, 'run'],
  [{ moving: true, prone: 1 }, 'idle'],
])('%j plays %s', (state, key) => {
  expect(characterAction({ ...STANDING, ...state })).toBe(key);
});

describe('root motion', () => {
  test('of the stock rig loses its travel and keeps its bobbing', () => {
    const clip = moving('walk', 'Body', 1, 1, 0, 3, 1.5, 2);
    expect(valuesOf(inPlaceClip(clip, {}))).toEqual([1, 1, 0, 1, 1.5, 0]);
    expect(valuesOf(clip)).toEqual([1, 1, 0, 3, 1.5, 2]);
  });

  test('in the hips themselves leaves a gait, which keeps its sway, but not a fall', () => {
    const scene = new Group().add(bone('Hips'));
    const definition = { rig: 'humanoid-v1', animations: { walk: 'walk', death: 'death' } };
    const values = [0, 1, 0, 0.25, 1.5, 1, 0, 1, 2];
    const prepared = (name: string) => {
      const track = new VectorKeyframeTrack('Hips.position', [0, 0.5, 1], values);
      return valuesOf(inPlaceClip(new AnimationClip(name, 1, [track]), definition, scene));
    };
    expect(prepared('walk')).toEqual([0, 1, 0, 0.25, 1.5, 0, 0, 1, 0]);
    expect(prepared('death')).toEqual(values);
  });

  test('of a Z-up humanoid keeps the motion along its own vertical, once for each signature', () => {
    const scene = new Group().add(bone('carrier').add(bone('Hips')));
    scene.rotation.x = -Math.PI / 2;
    const clip = moving('walk', 'carrier', 0, 0, 1, 4, 2, 1.5);
    const prepared = inPlaceClip(clip, { rig: 'humanoid-v1' }, scene);
    expect(valuesOf(prepared).map(Math.abs)).toEqual([0, 0, 1, 0, 0, 1.5]);
    expect(scene.children[0]!.position.length()).toBe(0);
    expect(inPlaceClip(clip, { rig: 'humanoid-v1', yaw: 0 }, scene)).toBe(prepared);
    expect(inPlaceClip(clip, { rig: 'humanoid-v1', yaw: 1 }, scene)).not.toBe(prepared);
  });
});

describe('the controller', () => {
  function create(animations: object = { idle: 'a', walk: 'b', death: 'c', clap: 'absent' }) {
    const head = bone('Head');
    const clips = [
      moving('a', 'Head', 1, 0, 0, 1, 0, 0),
      moving('b', 'Head', 3, 0, 0, 3, 0, 0),
      moving('c', 'Head', 0, 0, 0, 9, 0, 0),
    ];
    const controller = new AnimationController(new Group().add(head), clips, {
      id: 'x',
      url: '',
      animations,
    });
    const run = (frames: number, state: Partial<AnimationState>, dt = 0.075): number => {
      for (let n = 0; n < frames; n++) controller.update(dt, { ...STANDING, ...state });
      return head.position.x;
    };
    return { controller, run };
  }

  test('starts idle, cross-fades, and falls back to walking without a flash of the bind pose', () => {
    const { controller, run } = create();
    expect([...controller.actions.keys()]).toEqual(['idle', 'walk', 'death']);
    expect(run(0, {})).toBe(1);
    expect(run(1, { moving: true })).toBeCloseTo(2);
    expect(run(2, { moving: true })).toBeCloseTo(3);
    expect(run(1, { moving: true, sprinting: true })).toBeCloseTo(3);
    expect([controller.key, controller.current?.time]).toEqual(['run', 0.075]);
  });

  test('caps a step, holds the end of a one-shot, and replays it once the key is cleared', () => {
    const { controller, run } = create();
    run(1, { alive: false }, 0.5);
    expect(controller.current?.time).toBe(0.1);
    expect(run(40, { alive: false })).toBe(9);
    controller.key = undefined;
    expect(run(1, { alive: false })).toBeLessThan(1);
  });

  test('leaves a model without clips in its authored pose', () => {
    const { controller, run } = create({});
    expect([run(3, { moving: true }), controller.key]).toEqual([0, 'walk']);
  });
});
