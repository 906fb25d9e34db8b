import { expect, it } from 'vitest';
import { collisionGroup, G, GROUPS } from './collisionGroups.ts';

const touch = (a: number, b: number): boolean => ((a >>> 16) & b) !== 0 && ((b >>> 16) & a) !== 0;

it('lets the right things touch', () => {
  const kinds = {
    ...GROUPS,
    object: collisionGroup(G.PROP, 0xffff),
  };
  const touched = Object.entries(kinds).map(([name, group]) => {
    const others = Object.entries(kinds).filter(([, other]) => touch(group, other));
    return `${name}: ${others.map(([other]) => other).join(' ')}`;
  });
  expect(touched).toEqual([
    'static: static prop pile grenade releasedGrenade vehicle corpse toolRay object',
    'prop: static prop pile char grenade releasedGrenade vehicle corpse hitProps looseProps toolRay object',
    'pile: static prop vehicle object',
    'char: prop grenade object',
    'grenade: static prop char vehicle object',
    'releasedGrenade: static prop vehicle object',
    'vehicle: static prop pile grenade releasedGrenade vehicle corpse toolRay object',
    'corpse: static prop vehicle hitProps object',
    'hitProps: prop corpse hitProps looseProps toolRay object',
    'looseProps: prop hitProps looseProps toolRay object',
    'toolRay: static prop vehicle hitProps looseProps toolRay object',
    'object: static prop pile char grenade releasedGrenade vehicle corpse hitProps looseProps toolRay object',
  ]);
});
