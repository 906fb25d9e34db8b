import { expect, test } from 'vitest';
import { LightingEnvironment } from './lightingEnvironment.ts';

test('a mode changes the light of a round, never the map’s', () => {
  const environment = new LightingEnvironment({ light: 0.5, lighting: { fogFar: 500 } });
  const map = environment.inspect();
  expect(environment.configure({ sun: 2 })).toEqual({ ...map, sun: 2 });
  expect(() => environment.configure({ sun: 3, exposure: 9 })).toThrow('Lighting exposure must be 0.1–3');
  expect(environment.inspect()).toEqual({ ...map, sun: 2 });
  expect(environment.reset()).toEqual(map);
  expect(environment.inspect().sunDirection).not.toBe(environment.value.sunDirection);
});

test('a map’s bad atmosphere is refused', () => {
  expect(() => new LightingEnvironment({ light: 6 })).toThrow('Invalid atmosphere light');
});
