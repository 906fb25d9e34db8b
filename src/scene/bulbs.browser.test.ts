import { expect, test } from 'vitest';
import { openSourcePage } from '#testing/browser/sourcePage.ts';

test('of two lamps that share a material, only the one that is on glows', async () => {
  const { page, close } = await openSourcePage();
  const glow = await page.evaluate(`(async () => {
    const { lightBulbs } = await import('/src/scene/bulbs.ts');
    const three = await import('/src/scene/three.ts');
    const material = new three.MeshStandardMaterial({ name: 'bulb', color: 0 });
    const scene = new three.Scene();
    for (const [x, isOn] of [[-0.5, true], [0.5, false]]) {
      const bulb = new three.Mesh(new three.BoxGeometry(), material);
      bulb.position.set(x, 0, -2);
      lightBulbs(bulb, Object.assign(new three.PointLight(), { visible: isOn }));
      scene.add(bulb);
    }
    const renderer = new three.WebGLRenderer();
    renderer.setPixelRatio(1);
    renderer.setSize(2, 1);
    renderer.render(scene, new three.OrthographicCamera(-1, 1, 0.5, -0.5, 0.1, 5));
    const pixels = new Uint8Array(8);
    const gl = renderer.getContext();
    gl.readPixels(0, 0, 2, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
    renderer.dispose();
    return [pixels[0], pixels[4]];
  })()`);
  await close();
  expect(glow).toEqual([255, 0]);
});
