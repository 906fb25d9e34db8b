import { describe, expect, it } from 'vitest';
import { CHARACTER_MODELS, STOCK_CHARACTERS } from '#content/characters/characterModels.ts';
import { HUMAN_BODY } from '#content/definitions/bodyDefinition.ts';
import { V } from '#core/vector.ts';
import type { Character } from '../characterEntity/character.ts';
import { WalkingWorld } from '../characterEntity/testing/walkingWorld.ts';
import { TestBoat } from '../characters/testing/testBoat.ts';
import type { CharacterInput } from '../controls/characterInput.ts';
import { kitMap } from '../testing/kitMap.ts';
import { hitZone, ZONE_IDS, zoneCoverage, zoneDamage } from './hitZones.ts';

const world = new WalkingWorld(kitMap(() => {}));
const zoneAt = (character: Character, x: number, y: number, z = 0): string | undefined =>
  hitZone(character, new V(x, y, z));

describe('a hit lands', () => {
  // Looking along −Z, with the feet at the origin.
  it.each<[string, Partial<CharacterInput>, [x: number, y: number, z?: number], string]>([
    ['high', {}, [0, 1.75], 'head'],
    ['under the chin', {}, [0, 1.65], 'neck'],
    ['on the chest', {}, [0, 1.3], 'thorax'],
    ['on the belly', {}, [0, 1], 'stomach'],
    ['beside the belly', {}, [0.3, 1], 'arms'],
    ['beside it, on the other side', {}, [-0.3, 1], 'arms'],
    ['before the belly', {}, [0, 1, -0.4], 'stomach'],
    ['beside the thighs', {}, [0.3, 0.9], 'legs'],
    ['on the soles', {}, [0, -0.05], 'legs'],
    ['on who crouches, at the same height', { crouch: true }, [0, 1.3], 'head'],
    ['on who leans, on the chest', { lean: 1 }, [0.45, 1.4], 'thorax'],
    ['on who leans, on the arm', { lean: 1 }, [0.1, 1.4], 'arms'],
    ['on who lies, far ahead', { prone: true }, [0, 0.3, -0.9], 'head'],
    ['on who lies, far behind', { prone: true }, [0, 0.3, 0.9], 'legs'],
    ['on who lies, beside the chest', { prone: true }, [0.2, 0.3, -0.3], 'arms'],
  ])('%s', (_where, input, [x, y, z], zone) => {
    const character = world.act(world.character(), 1, input);
    expect(character.hitTest(new V(x, y, z))).toBe(true);
    expect(zoneAt(character, x, y, z)).toBe(zone);
  });

  it('in the zones of its model, whose head may be large', () => {
    const character = world.character();
    const zones = () => [0.3, 0.6, 0.9, 1.1, 1.5].map((y) => zoneAt(character, 0, y));
    const usual = ['legs', 'legs', 'legs', 'stomach', 'thorax'];
    expect(zones()).toEqual(usual);
    for (const [headHeight, expected] of [
      [1, ['legs', 'stomach', 'thorax', 'head', 'head']],
      [1.587, usual],
      [Number.NaN, usual],
    ] as const) {
      CHARACTER_MODELS.toon = { ...STOCK_CHARACTERS.casual, id: 'toon', headHeight };
      character.modelId = 'toon';
      expect(zones()).toEqual(expected);
    }
    delete CHARACTER_MODELS.toon;
  });

  it('on the same side when the character or its boat turns', () => {
    const character = world.character();
    character.yaw = Math.PI / 2;
    expect([zoneAt(character, 0.3, 1), zoneAt(character, 0, 1, 0.3)]).toEqual(['stomach', 'arms']);
    const boat = new TestBoat(0, 0, Math.PI / 2);
    character.board(boat, new V());
    character.yaw = 0;
    character.updateHitbox();
    const { y } = character.hitBase;
    expect([zoneAt(character, 0.3, y + 1), zoneAt(character, 0, y + 1, 0.3)]).toEqual(['stomach', 'arms']);
  });

  it('on the trunk in the middle of the body, and on an arm at its edge, from whatever side a shot comes', () => {
    const character = world.character();
    const zones = [0, 45, 90, 135, 180, 225].map((degrees) => {
      const angle = (degrees * Math.PI) / 180;
      const dir = new V(Math.sin(angle), 0, Math.cos(angle));
      const aside = new V(dir.z, 0, -dir.x);
      const passing = (metres: number) =>
        aside.clone().multiplyScalar(metres).addScaledVector(dir, -0.3).setY(1.3);
      return [0, 0.2, 0.3].map((metres) => hitZone(character, passing(metres), dir));
    });
    expect(zones).toEqual(Array(6).fill(['thorax', 'thorax', 'arms']));
  });

  it('on the trunk of who lies, if the shot comes from the side', () => {
    const character = world.act(world.character(), 1, { prone: true });
    const zones = [new V(-1, 0, 0), new V(0, 0, 1)].map((dir) =>
      hitZone(character, new V(0.3, 0.2, -0.3), dir),
    );
    expect(zones).toEqual(['thorax', 'arms']);
  });

  it('in no zone without zones, a hitbox or a finite point', () => {
    const character = world.character();
    expect(hitZone(character, undefined)).toBeUndefined();
    expect(zoneAt(character, Number.NaN, 1)).toBeUndefined();
    for (const hitZones of [undefined, 'constructor', { bands: [] }]) {
      character.body = { ...HUMAN_BODY, hitZones };
      expect(zoneAt(character, 0, 1)).toBeUndefined();
    }
    character.body = { ...HUMAN_BODY, hitZones: { bands: [{ zone: 'legs', to: 0.2 }] } };
    expect(zoneAt(character, 0, 1)).toBe('legs');
    character.body = HUMAN_BODY;
    character.setState('dead');
    character.updateHitbox();
    expect(zoneAt(character, 0, 1)).toBeUndefined();
  });
});

describe('zone damage multipliers', () => {
  const fail = (): never => {
    throw new Error('no idea');
  };
  it.each<
    [string, string | undefined, Record<string, number> | undefined, (() => unknown) | undefined, number]
  >([
    ['the table', 'head', undefined, undefined, 2.2],
    ['no zone', undefined, undefined, () => 5, 1],
    ['a zone of no table', 'toString', undefined, undefined, 1],
    ['the class of the mode', 'head', { head: 3 }, undefined, 3],
    ['the class about another zone', 'legs', { head: 3 }, undefined, 0.65],
    ['a class that makes no sense', 'head', { head: Number.NaN }, undefined, 2.2],
    ['the hook of the mode', 'head', { head: 3 }, () => 5, 5],
    ['a hook that would heal', 'head', undefined, () => -1, 0],
    ['a hook that answers a text', 'head', { head: 3 }, () => 'much', 3],
    ['a hook that fails', 'head', undefined, fail, 2.2],
  ])('%s', (_name, zone, hitZoneDamage, modifyHitZone, factor) => {
    world.modeClass = { hitZoneDamage };
    world.mode = { modifyHitZone };
    expect(zoneDamage(world.character(), zone)).toBe(factor);
    expect(world.problems.splice(0)).toHaveLength(modifyHitZone === fail ? 1 : 0);
  });
});

it('protection covers the zones that it names, and its share of everything else', () => {
  const helmet = { durability: 1, resist: {}, coverage: 0.25, zones: { head: 0.9 } };
  const vest = { durability: 1, resist: {}, zones: ['thorax'] };
  const covers = [undefined, ...ZONE_IDS].map((zone) => [
    zoneCoverage(helmet, zone),
    zoneCoverage(vest, zone),
    zoneCoverage(helmet, zone, ['legs']),
  ]);
  expect(covers).toEqual([
    [0.25, 1, 0.25], // no zone
    [0.9, 0, 0], // head
    [0, 0, 0], // neck
    [0, 1, 0], // chest
    [0, 0, 0], // belly
    [0, 0, 0], // arms
    [0, 0, 1], // legs
  ]);
  expect(zoneCoverage({ ...helmet, coverage: Number.NaN }, undefined)).toBe(0);
});
