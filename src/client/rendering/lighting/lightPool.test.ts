import { expect, test } from 'vitest';
import { Group, Light, PerspectiveCamera, PointLight, Scene, SpotLight } from '#scene/three.ts';
import { LightPool } from './lightPool.ts';

test('the number of rendered lights stays the same, and the nearest lamps that are on get them', () => {
  const scene = new Scene();
  const camera = new PerspectiveCamera();
  const pool = new LightPool(scene);
  pool.attach();
  const frame = (): Light[] => {
    scene.traverseVisible((object) => pool.collect(object));
    pool.assign(camera);
    const rendered: Light[] = [];
    scene.traverseVisible((object) => {
      if (object instanceof Light && object.layers.test(camera.layers)) rendered.push(object);
    });
    return rendered;
  };
  const { length } = frame();

  const lamps = Array.from({ length: 20 }, (_, n) => (n === 19 ? new SpotLight() : new PointLight()));
  lamps.forEach((lamp, n) => {
    lamp.position.set(0, 0, 0);
    scene.add(new Group().translateX(20 - n).add(lamp));
    lamp.visible = n !== 18;
  });
  const rendered = frame();
  expect(rendered).toHaveLength(length);
  const lit = rendered.filter(({ intensity }) => intensity > 0).map(({ position }) => position.x);
  expect(lit).toEqual([3, 4, 5, 6, 7, 8, 9, 10, 1]);
});
