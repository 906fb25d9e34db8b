import { describe, expect, it } from 'vitest';
import { atmosphereLighting, LIGHTING_DEFAULTS, lightingSettings } from './lighting.ts';

describe('lighting settings', () => {
  it.each([
    [null, 'Expected lighting settings'],
    [[], 'Expected lighting settings'],
    [new Date(), 'Expected lighting settings'],
    [{ exposure: 3.01 }, 'Lighting exposure must be 0.1–3'],
    [{ sun: '1' }, 'Lighting sun must be 0–5'],
    [{ fogNear: Number.NaN }, 'Lighting fogNear must be 0–10000'],
    [{ fogFar: Number.POSITIVE_INFINITY }, 'Lighting fogFar must be 1–20000'],
    [{ fog: 0x1000000 }, 'Invalid lighting color fog'],
    [{ skyColor: 1.5 }, 'Invalid lighting color skyColor'],
    [{ sunDirection: [0, 0.0005, 0] }, 'Invalid sun direction'],
    [{ sunDirection: [10001, 0, 0] }, 'Invalid sun direction'],
    [{ sunDirection: [1, 2] }, 'Invalid sun direction'],
    // biome-ignore lint/suspicious/noSparseArray: a list with a hole is what is tested.
    [{ sunDirection: [1, , 2] }, 'Invalid sun direction'],
    [{ constructor: 1 }, 'Unknown lighting setting: constructor'],
    [JSON.parse('{"__proto__":1}'), 'Unknown lighting setting: __proto__'],
    [{ fogNear: 400 }, 'Fog far distance must exceed near distance'],
  ])('refuses %j', (patch, problem) => {
    expect(() => lightingSettings(patch)).toThrow(new Error(problem));
  });

  it('merges a patch over its base and shares nothing with either', () => {
    const sunDirection = [0, 1, 0];
    const settings = lightingSettings({ fogNear: 400, fogFar: 20000, sunDirection });
    expect(settings).toEqual({ ...LIGHTING_DEFAULTS, fogNear: 400, fogFar: 20000, sunDirection: [0, 1, 0] });
    expect(settings.sunDirection).not.toBe(sunDirection);
    expect(lightingSettings({}, settings).sunDirection).not.toBe(settings.sunDirection);
  });
});

describe('the light of an atmosphere', () => {
  it.each([
    [{ light: 6 }, 'Invalid atmosphere light'],
    [{ sky: -1 }, 'Invalid lighting color background'],
    [{ moon: 1, light: 6 }, 'Unknown atmosphere setting: moon'],
    [{ lighting: 'bright' }, 'Expected lighting settings'],
    [null, 'Expected lighting settings'],
  ])('refuses %j', (atmosphere, problem) => {
    expect(() => atmosphereLighting(atmosphere)).toThrow(new Error(problem));
  });

  it.each([
    [undefined, {}],
    [{ sky: 0x112233 }, { background: 0x112233 }],
    [{ light: 0.5, lighting: { sun: 2 } }, { sun: 2 }],
    [
      { fog: 5, light: 0.5, lighting: null },
      { fog: 5, sun: 0.5 },
    ],
  ])('reads %j', (atmosphere, changes) => {
    expect(atmosphereLighting(atmosphere)).toEqual({ ...LIGHTING_DEFAULTS, ...changes });
  });
});
