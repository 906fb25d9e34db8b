import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSourcePage } from '#testing/browser/sourcePage.ts';

interface Hut {
  underRoof: number[];
  open: number[];
  calls: number;
}

interface Spot {
  tile: number[];
  wall: number[];
}

let opened: Awaited<ReturnType<typeof openSourcePage>>;
const complaints: string[] = [];
beforeAll(async () => {
  opened = await openSourcePage();
  opened.page.on('console', (message) => {
    if (/THREE|WebGL/.test(message.text())) complaints.push(message.text());
  });
  await opened.page.evaluate("import('/src/client/rendering/testing/stagePage.ts')");
});
afterAll(() => opened?.close());

const ask = <Answer>(call: string) => opened.page.evaluate(`stages.${call}`) as Promise<Answer>;
const apart = (a: number[], b: number[]) => Math.max(...a.map((part, i) => Math.abs(part - (b[i] ?? 0))));

test('the presets differ in output and cost, and switch while the stage lives', async () => {
  const [low, medium, high] = await Promise.all(
    ['low', 'medium', 'high'].map((preset) => ask<Hut>(`hut('${preset}')`)),
  );
  expect(low!.calls).toBeLessThan(medium!.calls);
  expect(medium!.calls).toBeLessThan(high!.calls);
  // Without shadows a roof changes nothing; with them it keeps the sun out, and then the sky's light too.
  expect(apart(low!.underRoof, low!.open)).toBeLessThan(12);
  expect(apart(medium!.underRoof, medium!.open)).toBeGreaterThan(60);
  for (const [preset, before, wanted] of [
    ['low', 'high', low],
    ['high', 'low', high],
  ] as const) {
    const switched = await ask<Hut>(`hut('${preset}', '${before}')`);
    expect(apart(switched.underRoof, wanted!.underRoof)).toBeLessThan(2);
    expect(apart(switched.open, wanted!.open)).toBeLessThan(2);
  }
  expect(complaints).toEqual([]);
});

test.each(['low', 'medium', 'high'])('no line shows where the sea meets the sky (%s)', async (preset) => {
  const rows = await ask<number[][]>(`horizon('${preset}')`);
  rows.slice(1).forEach((row, i) => {
    expect(apart(row, rows[i]!)).toBeLessThan(10);
  });
  expect(complaints).toEqual([]);
});

test.each(['low', 'medium'])(
  'a shallow sea has one colour up to the edge of the map (%s)',
  async (preset) => {
    const [near, far, outside] = await ask<number[][]>(`shallows('${preset}')`);
    expect(apart(near!, far!)).toBeLessThan(3);
    expect(apart(near!, outside!)).toBeGreaterThan(8);
  },
);

test('ambient occlusion darkens the foot of a wall, and no flat ground', async () => {
  const { ground, foot } = await ask<{ ground: number[]; foot: number }>('occlusion()');
  expect(foot).toBeGreaterThan(8);
  expect(Math.max(...ground)).toBeLessThan(7);
});

test('smoke hides the haze behind it', async () => {
  const [beforeWall, beforeSky] = await ask<number[][]>('smoke(1)');
  expect(apart(beforeWall!, beforeSky!)).toBeLessThan(3);
  const [[thin], [premultiplied]] = [
    await ask<number[][]>('smoke(0.5)'),
    await ask<number[][]>('smoke(0.5, true)'),
  ];
  expect(apart(thin!, premultiplied!)).toBeLessThan(3);
});

test('the black spot of a broken model stays as small as it is', async () => {
  const [sound, broken] = [await ask<Spot>('tangents(1)'), await ask<Spot>('tangents(0)')];
  expect(apart(sound.tile, sound.wall)).toBeLessThan(4);
  expect(apart(broken.tile, [0, 0, 0])).toBeLessThan(4);
  expect(apart(broken.wall, sound.wall)).toBeLessThan(2);
});

test('surfacing gives back the world’s own fog', async () => {
  const above = [[0x20, 0x30, 0x40], 20, 60];
  expect(await ask('underwater()')).toEqual([above, [[0x0a, 0x34, 0x42], 0.5, 22], above]);
});

test.each(['low', 'high'])(
  'the shader warm-up is never seen, and prepares the first frame (%s)',
  async (preset) => {
    expect(await ask(`warmUp('${preset}')`)).toEqual({ seen: 0, left: 0, isDrawn: true });
    expect(complaints).toEqual([]);
  },
);

test('what drawing has taken is given back, and taken again when it goes on', async () => {
  // The library keeps one table for lit materials.
  expect(await ask('givenBack()')).toEqual({ geometries: 0, textures: 1, children: 4, again: true });
});
