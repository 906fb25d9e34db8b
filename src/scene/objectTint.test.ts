/*
 * Checks which values count as a tint, and that successive tints each start from the material's
 * first colour.
 */
import { describe, expect, it } from 'vitest';
import { applyObjectTint, objectTint } from './objectTint.ts';
import { Group, Mesh, MeshStandardMaterial, ShaderMaterial } from './three.ts';

describe('the tint of an object', () => {
  it.each([0x1000000, -1, 0.5, '#fff', undefined])('is refused: %j', (value) => {
    expect(() => objectTint(value)).toThrow('Object render tint must be null or a color 0x000000–0xffffff');
  });

  it('multiplies the colours that the visual was made with, and goes without a trace', () => {
    const paint = new MeshStandardMaterial({ color: 0xffff80 });
    // The shader material has no `color` and must be passed over.
    const visual = new Group().add(new Mesh(undefined, [paint, new ShaderMaterial()]));
    const hexAfter = (tint: number | null): number => {
      applyObjectTint(visual, objectTint(tint));
      return paint.color.getHex();
    };
    // If tints piled up, green after red would give black; white leaves 0xffff80 as it was.
    expect([0xff0000, 0x00ff00, 0xffffff, null].map(hexAfter)).toEqual([
      0xff0000, 0x00ff00, 0xffff80, 0xffff80,
    ]);
  });
});
