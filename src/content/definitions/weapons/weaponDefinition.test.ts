/*
 * Runs the gun and ammunition validators on small authored literals and checks the completed copy
 * or the message of the error. Most gun cases go through `gun`, which lays changes over a valid
 * base, and `blockOf`, which validates the result and hands back its `weapon` block. The
 * validators throw on the first problem, so a refused case has to pass the checks that come before
 * the one it is about. Ammunition has no defaults to fill in, so its accepted cases expect the
 * input back.
 */
import { describe, expect, it } from 'vitest';
import { ammoDefinition, sightForAds, type WeaponAuthoring, weaponDefinition } from './weaponDefinition.ts';

/**
 * One empty emitter is enough, because the validator fills in its id, position and direction; an
 * empty list is refused.
 */
const BLOCK = { apiVersion: 1, preset: 'rifle', emitters: [{}] };
const GUN = { kind: 'gun', magazine: 30, fireInterval: 0.1, range: 200, reloadTime: 2 };
/**
 * The first argument changes the block, the second the gun's own fields. Both merges are shallow,
 * so giving `emitters` or `primaryGrip` replaces the whole value.
 */
const gun = (weapon: object = {}, more: object = {}) => ({
  ...GUN,
  ...more,
  weapon: { ...BLOCK, ...weapon },
});
const blockOf = (value: object) => (weaponDefinition(value) as { weapon: WeaponAuthoring }).weapon;

describe('an authored gun', () => {
  it('keeps its aimed position when it gains the matching sight', () => {
    // The rifle's `ads` is [0, -0.094, -0.38], so the matching sight is at [0.1, 0.2 + 0.047, 0.3
    // + 0.04] = [0.1, 0.247, 0.34]. Back again, z gives (0.3 - 0.34) × 2 - 0.3 = -0.38.
    const block = blockOf(gun({ scale: 2, primaryGrip: { position: [0.1, 0.2, 0.3] } }));
    // The completed block goes in a second time, so the validator has to accept its own output. It
    // still carries `ads`, but the sight takes precedence.
    const { ads } = blockOf(gun({ ...block, sight: sightForAds(block) }));
    // Dividing by the scale and multiplying again can leave rounding errors, hence no exact
    // comparison.
    expect(ads).toEqual(block.ads.map((value) => expect.closeTo(value)));
  });

  it('is completed', () => {
    // The second emitter has no id and is named by its index, `muzzle1`; its direction of length 2
    // is normalised to [0, 0, -1]. An unknown field of an emitter, `look`, is dropped, but one of
    // the block itself, `note`, is kept.
    const given = gun({
      note: 'Mine',
      emitters: [{ id: 'left' }, { direction: [0, 0, -2], look: 'x' }],
      secondaryGrip: {},
      sockets: { optic: { position: [0, 0.1, 0] } },
    });
    // Taken before the call, so that the last assertion notices any change the validator makes to
    // its input.
    const before = structuredClone(given);
    expect(blockOf(given)).toEqual({
      apiVersion: 1,
      preset: 'rifle',
      note: 'Mine',
      pattern: 'simultaneous',
      ammoPerEmitter: 1,
      emitters: [
        { id: 'left', position: [0, 0, -0.3], direction: [0, 0, -1] },
        { id: 'muzzle1', position: [0, 0, -0.3], direction: [0, 0, -1] },
      ],
      primaryGrip: { position: [0, 0, 0], rotation: [0, 0, 0] },
      secondaryGrip: { position: [0, 0, 0], rotation: [0, 0, 0] },
      scale: 1,
      heldScale: 1,
      hip: [0.2, -0.2, -0.4],
      ads: [0, -0.094, -0.38],
      sockets: { optic: { position: [0, 0.1, 0], rotation: [0, 0, 0] } },
    });
    expect(given).toEqual(before);
  });

  it('is held where its sight needs it', () => {
    const { ads } = blockOf(gun({ scale: 2, sight: { position: [0, 0.05, -0.1] } }));
    // With the grip at the origin and scale 2, y is (0 - 0.05) × 2 = -0.1 and z is (0 + 0.1) × 2 -
    // 0.3 = -0.1. Adding 0 turns a -0 into 0, which `toEqual` tells apart.
    expect(ads.map((part) => Math.round(part * 1000) / 1000 + 0)).toEqual([0, -0.1, -0.1]);
  });

  it('may lack the block, and then all checks', () => {
    // A magazine of 0 is out of range, but without a block the gun is returned before that check.
    expect(weaponDefinition({ kind: 'gun', magazine: 0 })).toEqual({ kind: 'gun', magazine: 0 });
  });

  it('may set optional records to null', () => {
    // `toEqual` overlooks undefined fields but not null ones, so the nulls must not reach the
    // completed block.
    const nulls = { secondaryGrip: null, sight: null, sockets: null, modelTransform: null };
    expect(blockOf(gun(nulls))).toEqual(blockOf(gun()));
  });

  // A negative `reloadTime` fails the loop over optional numbers, while a missing one passes it
  // and fails the check after it, hence two messages. In the last row two emitters fire together
  // at 2 rounds each, which takes 4 of a magazine of 3.
  it.each([
    [{ kind: 'ammo' }, 'Weapon definition needs kind gun'],
    [{ ...GUN, weapon: 3 }, 'Unsupported weapon authoring API version'],
    [gun({ preset: 'bow' }), 'Unknown weapon handling preset'],
    [gun({ emitters: [] }), 'Weapon needs 1–16 emitters'],
    [gun({ primaryGrip: { position: [0, 1] } }), 'Primary grip needs three finite coordinates'],
    [gun({ secondaryGrip: { rotation: 1 } }), 'Secondary grip rotation needs three finite coordinates'],
    [gun({ emitters: [{ direction: [0, 0, 0] }] }), 'Emitter direction cannot be zero'],
    [gun({ pattern: 'random' }), 'Unknown firing pattern'],
    [gun({ ammoPerEmitter: 17 }), 'Invalid ammo per emitter'],
    [gun({ heldScale: 0 }), 'Invalid weapon heldScale'],
    [gun({ hip: [0, 0, 1001] }), 'hip needs three finite coordinates'],
    [gun({ sight: [] }), 'Sight needs a position'],
    [gun({ sight: { zoom: 2 } }), 'Sight supports only position and eyeRelief'],
    [gun({ sight: { eyeRelief: 0.01 } }), 'Sight eye distance must be between 0.02 and 2 meters'],
    [gun({ sockets: { stock: {} } }), 'Unknown attachment socket'],
    [gun({ modelTransform: {} }), 'Invalid model transform scale'],
    [gun({}, { magazine: 1.5 }), 'Invalid weapon magazine, firing interval or range'],
    [gun({}, { reloadTime: -1 }), 'Invalid weapon reloadTime'],
    [gun({}, { reloadTime: undefined }), 'Weapon needs a positive reload time'],
    [gun({}, { aimFov: 5 }), 'Aim zoom (field of view) must be between 8 and 100 degrees'],
    [
      gun({ emitters: [{}, {}], ammoPerEmitter: 2 }, { magazine: 3 }),
      'Magazine cannot supply one complete shot',
    ],
  ])('is refused: %j', (value, problem) => {
    // Given an Error, `toThrow` compares the whole message; a string would match any part of it.
    expect(() => weaponDefinition(value)).toThrow(new Error(problem));
  });

  it('that fires one emitter at a time needs rounds for one', () => {
    // Alternating fire needs 1 × 2 rounds, just what the magazine holds. Fired together, the two
    // emitters would need 4.
    const twin = gun({ emitters: [{}, {}], ammoPerEmitter: 2, pattern: 'alternating' }, { magazine: 2 });
    expect(blockOf(twin).emitters.length).toBe(2);
  });
});

describe('ammunition', () => {
  const ballistics = { maxDamage: 24, minDamage: 12, fullDamageRange: 30, minDamageRange: 90 };

  it('is copied', () => {
    const given = { kind: 'ammo', ballistics, projectile: { speed: 40, splash: { radius: 3, damage: 80 } } };
    expect(ammoDefinition(given)).toEqual(given);
    expect(ammoDefinition({ kind: 'ammo' })).toEqual({ kind: 'ammo' });
  });

  it('may set optional records to null', () => {
    // Unlike in a gun's block, the nulls stay in the copy: they merely skip the checks.
    const plain = { kind: 'ammo', ballistics: null, projectile: null };
    const rocket = { kind: 'ammo', projectile: { speed: 40, splash: null } };
    expect([plain, rocket].map(ammoDefinition)).toEqual([plain, rocket]);
  });

  // Empty ballistics fail on `maxDamage` because it is the first field checked. A `minDamage` of
  // 30 is valid alone but exceeds the maximum of 24.
  it.each([
    [{ kind: 'gun' }, 'Ammo definition needs kind ammo'],
    [{ kind: 'ammo', ballistics: {} }, 'Invalid ammo maxDamage'],
    [{ kind: 'ammo', ballistics: { ...ballistics, minDamage: 30 } }, 'Invalid ammo damage/range bounds'],
    [{ kind: 'ammo', projectile: { speed: 0 } }, 'Invalid projectile speed, gravity or damage'],
    [{ kind: 'ammo', projectile: { speed: 1, splash: { radius: 0 } } }, 'Invalid projectile explosion'],
  ])('is refused: %j', (value, problem) => {
    expect(() => ammoDefinition(value)).toThrow(new Error(problem));
  });
});
