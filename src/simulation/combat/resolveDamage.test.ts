import { beforeEach, describe, expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import type { Character } from '../characterEntity/character.ts';
import { WalkingWorld } from '../characterEntity/testing/walkingWorld.ts';
import type { DamageInfo } from '../characters/damageInfo.ts';
import { type ItemInstance, makeItem } from '../inventory/item.ts';
import { kitMap } from '../testing/kitMap.ts';
import { hitFacing } from './absorption.ts';
import { resolveDamage } from './resolveDamage.ts';

/** The character looks along −Z, so a hit travelling along +Z comes from the front. */
const FROM_AHEAD = new V(0, 0, 1);
const FROM_BEHIND = new V(0, 0, -1);

let world: WalkingWorld;
let character: Character;
const wear = (id: string, durability?: number): ItemInstance => {
  const item = makeItem(id, { durability });
  character.inv.add(item);
  return item;
};

beforeEach(() => {
  world = new WalkingWorld(kitMap(() => {}));
  character = world.character();
});

describe('a hit goes through', () => {
  it('a helmet that covers most of the head', () => {
    const helmet = wear('heavyHelmet');
    const info: DamageInfo = { kind: 'bullet', ammo: 'ammo9', dir: FROM_AHEAD, point: new V(0, 1.8, 0) };
    expect(resolveDamage(character, 30, info)).toBeCloseTo(30.36);
    expect(helmet.durability).toBeCloseTo(84.36);
    expect(info).toMatchObject({ zone: 'head', zoneMultiplier: 2.2 });
  });

  it('the plate on its side, and not the one on the other', () => {
    const carrier = wear('plateCarrier');
    const plate = makeItem('plateL3');
    carrier.inserts!.front = plate;
    const hit = (dir?: V) =>
      resolveDamage(character, 32, { kind: 'bullet', ammo: 'ammo556', dir, zone: 'thorax' });
    expect([hit(FROM_AHEAD), plate.durability]).toEqual([8, 196]);
    expect([hit(FROM_BEHIND), plate.durability]).toEqual([32, 196]);
    // A directionless hit counts as frontal.
    expect([hit(), hit(new V(0, -1, 0)), hit(new V(Number.NaN, 0, 1))]).toEqual([8, 8, 8]);
    expect(carrier.durability).toBe(40);
  });

  it('worn-out protection', () => {
    const vest = wear('kevlarVest', 5);
    (vest as { def: object }).def = {
      ...vest.def,
      protection: { durability: 5, resist: { melee: 1 }, wear: 2 },
    };
    const hit = () => resolveDamage(character, 40, { kind: 'melee' });
    expect([hit(), vest.durability, hit()]).toEqual([37.5, 0, 40]);
  });

  it.each([
    [30, 90, 0, 70],
    [30, 12, 18, 4],
    [0, 12, 0, 12],
  ])('%d points of flat armour, as %d points', (armor, amount, armorLeft, felt) => {
    character.armor = armor;
    expect(resolveDamage(character, amount, {})).toBeCloseTo(felt);
    expect(character.armor).toBe(armorLeft);
  });

  it('general coverage when it has no zone', () => {
    wear('heavyHelmet');
    const blast: DamageInfo = { kind: 'explosion', point: new V(0, 1.8, 0) };
    expect(resolveDamage(character, 100, blast)).toBe(100 - 100 * 0.5 * 0.25);
    const nowhere: DamageInfo = { kind: 'bullet', point: new V(0, 1.8, 0), zone: undefined };
    expect(resolveDamage(character, 100, nowhere)).toBe(100 - 100 * 0.6 * 0.25);
    expect([blast.zone, nowhere.zoneMultiplier]).toEqual([undefined, 1]);
  });
});

describe('the mode overrides the damage', () => {
  it.each([
    ['a number', () => 7, 7],
    ['a number that would heal', () => -5, 0],
    ['a text', () => '7', 40],
    ['nothing', () => undefined, 40],
    ['infinity', () => Infinity, 40],
  ])('with %s', (_name, modifyDamage, left) => {
    world.mode = { modifyDamage };
    expect(resolveDamage(character, 40, {})).toBe(left);
  });

  it('and receives the full hit record', () => {
    const helmet = wear('heavyHelmet');
    character.armor = 3;
    let told: unknown;
    world.mode = {
      modifyDamage(_target, amount, hit) {
        told = { amount, ...hit };
        throw new Error('no idea');
      },
    };
    const info = { kind: 'thrown', attacker: character, point: new V(0, 1.8, 0) };
    const left = resolveDamage(character, 10, info);
    expect(told).toMatchObject({
      ...info,
      raw: 10,
      zone: 'head',
      zoneMultiplier: 2.2,
      amount: left,
      layers: [{ item: helmet, absorbed: expect.closeTo(15.84) }],
      absorbed: expect.closeTo(15.84 + 2),
    });
    expect(world.problems).toEqual(['The mode hook modifyDamage failed: no idea']);
  });
});

it('tells front from back at any facing', () => {
  character.pitch = 1.4;
  expect([hitFacing(character, FROM_AHEAD), hitFacing(character, FROM_BEHIND)]).toEqual(['front', 'back']);
  character.yaw = Math.PI;
  expect([hitFacing(character, FROM_AHEAD), hitFacing(character, new V(0, -9, 0))]).toEqual([
    'back',
    undefined,
  ]);
});
