import { afterEach, describe, expect, it } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { OUTFITS } from '#content/stock/outfits.ts';
import { mulberry32 } from '#core/random.ts';
import { darken, rollOutfit } from './dressing.ts';
import { attachmentTargets, insertProblem } from './insertSlots.ts';
import { makeItem } from './item.ts';
import { itemAllowedIn } from './itemAllowedIn.ts';
import { armorStatus, protectionLayers, protectionSpeed } from './protection.ts';
import { dressed } from './testing/dressed.ts';
import { effectiveDef, refreshItemStats } from './weaponStats.ts';

afterEach(() => {
  delete (ITEMS as Record<string, unknown>).oddSight;
});

describe('what fits where', () => {
  it.each([
    ['glock', 'optic', 'pistolDot', undefined],
    ['glock', 'magazine', 'pistolExtMag', undefined],
    ['glock', 'optic', 'redDot', 'Needs Picatinny rail (this rail: pistol rail)'],
    [
      'smg',
      'muzzle',
      'suppressor',
      'Needs 5.56 thread or 7.62 thread (this muzzle thread: 9mm pistol thread)',
    ],
    ['revolver', 'optic', 'redDot', 'Needs Picatinny rail (this rail: pistol rail)'],
    ['dmr', 'optic', 'scope4x', undefined],
    ['dmr', 'optic', 'pistolDot', "Marksman Rifle's optic only takes Red dot sight, 4× scope"],
    ['rifle', 'magazine', 'akExtMag', undefined],
    ['plateCarrier', 'front', 'plateL3', undefined],
    ['rifle', 'optic', 'plateL3', "Plate · Level III isn't a optic part"],
    ['rifle', 'constructor', 'redDot', "That doesn't go there"],
    ['snubnose', 'optic', 'redDot', "That doesn't go there"],
  ])('%s, %s: %s', (host, slot, item, problem) => {
    expect(insertProblem(makeItem(host), slot, makeItem(item))).toBe(problem);
  });

  it('asks for the values that packages name, in whatever form', () => {
    (ITEMS as Record<string, unknown>).oddSight = {
      kind: 'attachment',
      name: 'Odd sight',
      fits: 'optic',
      attachment: {},
      fitsMount: { ammo: 'ammo762', constructor: ['x'] },
    };
    const sight = makeItem('oddSight');
    expect(insertProblem(makeItem('rifle'), 'optic', sight)).toBe('Needs 7.62 (this ammo: 5.56)');
    expect(insertProblem(makeItem('hmg'), 'optic', sight)).toBe('Needs x (this constructor: none)');
  });

  it('lists every slot that takes an attachment', () => {
    const targets = attachmentTargets('redDot').map(({ id, slot }) => `${id} ${slot.label}`);
    expect(targets).toEqual(['smg', 'shotgun', 'lmg', 'hmg', 'dmr', 'rifle'].map((id) => `${id} Optic`));
    expect(attachmentTargets('knife')).toEqual([]);
  });
});

describe('attachments', () => {
  it('replace, multiply and add, within bounds, and leave alone what a gun lacks', () => {
    const { smg, redDot, scope4x, smgExtMag } = ITEMS;
    const sighted = effectiveDef(smg, [
      { id: 'scope4x', def: scope4x },
      { id: 'smgExtMag', def: smgExtMag },
    ]);
    expect(sighted).toMatchObject({
      aimFov: 22,
      scope: true,
      magazine: 48,
      attachmentIds: ['scope4x', 'smgExtMag'],
    });
    expect([sighted.aimSpread, sighted.aimSpeed, sighted.noise]).toEqual([0.3, undefined, 1]);
    const dots = Array.from({ length: 30 }, () => ({ id: 'redDot', def: redDot }));
    expect(effectiveDef(smg, dots)).toMatchObject({ aimFov: 8, aimSpread: 0.01 });
    expect(effectiveDef(smg, [])).toBe(smg);
    const odd = {
      ...redDot,
      attachment: { set: { spread: Number.NaN, name: 1 }, mul: { recoil: Number.NaN } },
    };
    expect(effectiveDef(smg, [{ id: 'odd', def: odd }])).toMatchObject({
      spread: 0.035,
      recoil: 0.007,
      name: 'SMG',
    });
  });

  it("replace a gun's own scope with their optic", () => {
    const { dmr, redDot, scope4x, suppressor } = ITEMS;
    const fitted = { redDot, scope4x, suppressor };
    const views = Object.entries(fitted).map(([id, def]) => effectiveDef(dmr, [{ id, def }]));
    expect(views.map(({ scope, aimFov }) => [scope, aimFov])).toEqual([
      [false, 46],
      [true, 22],
      [true, 24],
    ]);
  });

  it('leave a scope that is a part of the gun', () => {
    const { sniper50, redDot } = ITEMS;
    expect(effectiveDef(sniper50, [{ id: 'redDot', def: redDot }]).scope).toBe(true);
  });

  it('quieten a gun that has no volume of its own', () => {
    const { glock, pistolSuppressor } = ITEMS;
    const { soundVolume, noise } = effectiveDef(glock, [{ id: 'pistolSuppressor', def: pistolSuppressor }]);
    expect([soundVolume, noise]).toEqual([0.35, 0.35]);
  });

  it('eject the rounds that no longer fit, once', () => {
    const gun = makeItem('smg', { ammo: 48 });
    expect([refreshItemStats(gun), refreshItemStats(gun), gun.ammo]).toEqual([18, 0, 30]);
  });
});

it('protection layers are ordered outermost first', () => {
  const carrier = makeItem('plateCarrier', { durability: 500 });
  carrier.inserts!.front = makeItem('plateL3');
  carrier.inserts!.back = makeItem('plateL2', { durability: -5 });
  const inv = dressed(carrier, 'heavyHelmet', 'jeans');
  expect(protectionLayers(inv).map(({ item, facing }) => `${item.id} ${facing}`)).toEqual([
    'heavyHelmet undefined',
    'plateL3 front',
    'plateL2 back',
    'plateCarrier undefined',
  ]);
  expect(armorStatus({ inv, armor: 10, roleDef: { armor: 25 } })).toEqual({
    value: 10 + 120 + 220 + 0 + 40,
    max: 25 + 120 + 220 + 160 + 40,
  });
  expect(protectionSpeed(inv)).toBeCloseTo(0.99 * 0.98 * 0.99);
  expect(protectionSpeed(undefined)).toBe(1);
});

describe('dressing', () => {
  it('resolves the colours of an outfit', () => {
    const [shirt, , shoes] = rollOutfit(OUTFITS.player, mulberry32(1), 0x112233);
    expect([shirt?.color, shoes?.color]).toEqual([0x112233, undefined]);
    expect(rollOutfit(['officerCoat'], mulberry32(1))[0]?.color).toBe(0x3b444b);
    expect(darken(0x6c7d8a, 0.55)).toBe(0x3b444b);
  });

  it('draws chance, choice and colour in turn, for what is left out too', () => {
    const draws = [0.9, 0.1, 0.5, 0];
    const outfit = [
      { pick: ['cap'], chance: 0.3 },
      { pick: ['jeans', 'shorts'], chance: 0.3, color: 'random' },
    ] as const;
    expect(rollOutfit(outfit, () => draws.shift()!)).toMatchObject([
      { id: 'shorts', color: OUTFITS.colors[0] },
    ]);
    expect(draws).toEqual([]);
    const worn = rollOutfit(OUTFITS.civilian, mulberry32(3)).map(({ def }) => def.equip);
    expect(worn).toEqual(expect.arrayContaining(['shirt', 'pants', 'shoes']));
  });

  it('shows a model what is worn', () => {
    const inventory = dressed(
      makeItem('workShirt', { color: 0x123456, pieces: ['badge'] }),
      'shorts',
      'beanie',
    );
    expect(inventory.look({ shirt: 1, teamColor: 2 })).toEqual({
      teamColor: 2,
      shirt: 0x123456,
      sleeves: 0x123456,
      jacket: undefined,
      gloves: undefined,
      pants: 0x7a6a4a,
      shortPants: true,
      shoes: undefined,
      pieces: [
        { name: 'beanie', color: undefined },
        { name: 'collar', color: 0x123456 },
        { name: 'badge', color: 0x123456 },
      ],
    });
    expect(dressed('officerCoat').look({}).sleeves).toBe(0x3b444b);
  });
});

it.each([
  ['rifle', undefined, true],
  ['knightArmor', undefined, false],
  ['knightArmor', { allowItems: ['knightArmor'] }, true],
  ['redDot', { allowAttachments: false }, false],
  ['redDot', { allowAttachments: ['scope4x'] }, false],
  ['redDot', { allowAttachments: ['redDot'] }, true],
  ['constructor', undefined, false],
])('a mode and its items: %s, %o', (id, rules, allowed) => {
  expect(itemAllowedIn(rules, id)).toBe(allowed);
});
