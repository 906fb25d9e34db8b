import { expect, test } from 'vitest';
import { type PlannedPackages, packagePlan } from './packagePlan.ts';

const needing = (...requires: string[]) => ({ requires });
const world: PlannedPackages = {
  packages: new Map<string, { requires?: string[] }>([
    ['ui', {}],
    ['weather', needing('clouds@1')],
    ['clouds', needing('weather@2')],
    ['birds', {}],
    ['torn', needing('gone@1')],
  ]),
  systemDefs: new Map<string, { def: { autoStart?: boolean }; pkg: string }>([
    ['rain', { def: {}, pkg: 'weather' }],
    ['snow', { def: {}, pkg: 'weather' }],
    ['flock', { def: {}, pkg: 'birds' }],
    ['clock', { def: { autoStart: true }, pkg: 'ui' }],
    ['tear', { def: {}, pkg: 'torn' }],
  ]),
};

test('a session needs what its mode needs, and adds what was chosen', () => {
  const chosen = ['flock', 'snow', 'clock', 'unknown', 'flock'];
  expect(packagePlan(world, { requires: ['rain'] }, chosen)).toEqual({
    required: new Set(['ui', 'weather', 'clouds']),
    systems: ['flock'],
  });
  expect(packagePlan(world, {}, ['rain']).systems).toEqual(['rain']);
  expect(() => packagePlan(world, { requires: ['hail'] })).toThrow('Missing required system: hail');
  expect(() => packagePlan(world, { requires: ['tear'] })).toThrow('Missing required addon: gone');
});
