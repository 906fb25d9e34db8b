import { expect, test } from 'vitest';
import { ShaderLib } from '#scene/three.ts';
import { withLampBounce } from './lighting/lampBounce.ts';
import { withLampRooms } from './lighting/lampRooms.ts';
import { withSkyCover } from './lighting/skyCoverShader.ts';
import { withCascades } from './shadows/cascadeShader.ts';
import { withSmoothShadows, withThinWallOffset } from './shadows/shadowFiltering.ts';

const lit = ShaderLib.standard.fragmentShader;

// The edits look for texts of the library and leave alone what they don't know.
test('the library’s lit program still has the places that the stage edits', () => {
  expect(withCascades(lit)).toContain('directLight.color *= cascadedShadow()');
  expect(withCascades(lit)).toContain('for ( int i = 3; i < NUM_DIR_LIGHTS; i ++ )');
  expect(withThinWallOffset(ShaderLib.standard.vertexShader)).toContain('thinWallOffset');
  expect(withSkyCover(lit)).toContain('irradiance *= skyLight');
  for (const program of [lit, withCascades(lit)]) {
    expect(withLampBounce(program)).toMatch(
      /lampLight \+= directLight\.color;.*irradiance \+= .* \* lampLight;/s,
    );
    // Before anything is lit.
    expect(withLampRooms(withLampBounce(program))).toMatch(
      /directLight\.color \*= mix\( lampsOutside.*lampLight \+=/s,
    );
  }
  expect(withSmoothShadows(withSkyCover(withCascades(lit)))).toContain(
    'moreWeight.x * moreWeight.y * texture( shadowMap',
  );
});

test('a program without lights stays as it is', () => {
  const plain = ShaderLib.basic.fragmentShader;
  expect(withLampRooms(withLampBounce(withSmoothShadows(withSkyCover(withCascades(plain)))))).toBe(plain);
});
