/*
 * Checks which texture, opacity and other values each material gets, and what the report says
 * about it. The `texture` helper builds a small map with packed files, imports it, applies the
 * materials and validates the resulting document, so each case also proves that its output is
 * valid. The stock textures come from `dist`, so they must have been built before.
 */
import { randomBytes } from 'node:crypto';
import { resolve } from 'node:path';
import { inflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { validateEnvelope } from '#content/documents/envelopeCheck.ts';
import { importSourceBsp } from '#content/source/maps/importSourceBsp.ts';
import { bspFile, floorFace } from '#testing/source/bspFile.ts';
import { vtfFile } from '#testing/source/vtfFile.ts';
import { zipFile } from '#testing/source/zipFile.ts';
import { applySourceMaterials } from './sourceMaterials.ts';

const stockFolder = resolve(import.meta.dirname, '../../../../dist/assets/textures/creator');

/** Imports one face for each material. `files` are packed into the map, below `materials/`. */
async function texture(names: string[], files: Record<string, string | Uint8Array> = {}, generic = true) {
  const packed = Object.entries(files).map(([path, contents]) => [`materials/${path}`, contents]);
  const bytes = bspFile({
    world: names.map((name) => floorFace([0, 0, 0], 64, name)),
    pakfile: zipFile(Object.fromEntries(packed)),
  });
  const { document, report } = importSourceBsp(bytes);
  validateEnvelope(await applySourceMaterials(document, bytes, { stockFolder, generic }));
  const { materials = {}, images = {} } = document.data;
  return { materials, images, summary: report.textureImport };
}

test('own textures are embedded once, through patch materials too', async () => {
  // `b` inherits its texture from `Metal/A`, whereas the include of `c` doesn't exist, so `c` has
  // only what it inserts. The two VTF files decode to the same pixels, hence the single image.
  const { materials, images, summary } = await texture(['Metal/A', 'b', 'c'], {
    'metal/a.vmt': 'LightmappedGeneric { $basetexture red $alphatest 1 $alpha 0.02 }',
    'b.vmt':
      'patch { include materials/metal/a.vmt insert { $alpha 0.3 $alphatest true } replace { $alpha 0.7 } }',
    'c.vmt': 'patch { include nowhere insert { $basetexture copy.vtf $alpha { } } }',
    'red.vtf': vtfFile(),
    'copy.vtf': vtfFile({ minor: 4 }),
  });
  const [[id = '', image] = []] = Object.entries(images);
  const own = { color: 0xffffff, texture: id, origin: 'source', alphaTest: 0, roughness: 0.9 };
  // An alpha of 0.02 is raised to 0.05. In `b`, `replace` wins with 0.7, and `$alphatest true`
  // turns the test off because only `1` counts as on. In `c`, `$alpha` is a block and not a
  // number, so the opacity is 1.
  expect(materials).toEqual({
    'Metal/A': { ...own, opacity: 0.05, alphaTest: 0.5, roughness: 0.6 },
    b: { ...own, opacity: 0.7 },
    c: { ...own, opacity: 1 },
  });
  const png = Buffer.from(image?.data ?? '', 'base64');
  // Skips the signature, the header chunk and the start of the data chunk (8 + 25 + 8 = 41 bytes),
  // and at the end a checksum and the closing chunk (4 + 12). What is left is a filter byte of 0
  // and one opaque red pixel.
  expect([...inflateSync(png.subarray(41, -16))]).toEqual([0, 255, 0, 0, 255]);
  expect(summary).toMatchObject({
    original: 3,
    generic: 0,
    errors: [],
    images: 1,
    embeddedBytes: png.length,
  });
});

test('a missing or broken material gets the stock texture that its name suggests', async () => {
  // `BrickWood` fits two patterns, and the earlier one decides. `Glass/Window01` fits none, so it
  // becomes concrete.
  const names = ['BrickWood', 'Glass/Window01', 'ceiling', 'marble', 'pipe(1)', 'plywood'];
  const files = {
    'marble.vmt': 'a { $basetexture marble $alpha 0.5 }',
    'marble.vtf': 'no',
    'plywood.vmt': '{',
  };
  const { materials, summary } = await texture(names, files);
  expect(summary?.replacements.map(({ replacement }) => replacement).join()).toBe(
    'brick,concrete,plaster,tile,metal,wood',
  );
  expect(summary).toMatchObject({ generic: 6, images: 6, missing: [] });
  // Materials that are merely absent cause no error; only broken ones and refused names do.
  expect(summary?.errors).toEqual([
    'marble: Invalid VTF input or decode size',
    'pipe(1): Unsafe Source material path: materials/pipe(1).vmt',
    'plywood: Malformed VMT',
  ]);
  // `marble` keeps its 0.5 because its VMT was parsed before its VTF failed. The glass gets 0.4
  // from its name alone.
  expect(names.map((name) => materials[name]?.opacity)).toEqual([1, 0.4, 1, 0.5, 1, 1]);

  const plain = await texture(['a'], {}, false);
  expect(plain.materials.a).toMatchObject({ color: 0x999999, origin: 'missing' });
  expect(plain.summary).toMatchObject({ missing: ['a'], images: 0 });
});

test('a patch chain ends at a cycle or at its ninth material', async () => {
  // `m0` to `m7` are patches that lead to `m8`, the ninth material from `m0` but the eighth from
  // `m1`. `m0` must be resolved first, as a cached `m1` would shorten its chain and let it pass.
  const chain = Array.from({ length: 8 }, (_, n) => [`m${n}.vmt`, `patch { include m${n + 1} }`]);
  const { summary } = await texture(['m0', 'm1', 'self'], {
    ...Object.fromEntries(chain),
    'm8.vmt': 'a { $basetexture red }',
    'red.vtf': vtfFile(),
    'self.vmt': 'patch { include self }',
  });
  expect(summary).toMatchObject({
    original: 1,
    errors: ['m0: Cyclic/deep VMT patch', 'self: Cyclic/deep VMT patch'],
  });
});

// Room for six stock images is reserved, which leaves 128 - 6 = 122. In the second case random
// pixels hardly compress, so each image takes about 512 × 512 × 4 bytes, or 1 MiB, and the 24th no
// longer fits beside the reserve.
test.each([
  { count: 130, side: 2, kept: 122, reason: '128 images' },
  { count: 25, side: 512, kept: 23, reason: '24 MiB' },
])(
  'past $reason, stock textures take over and the map stays valid',
  async ({ count, side, kept, reason }) => {
    const names = Array.from({ length: count }, (_, n) => `a${n}`);
    const files = names.flatMap((name) => [
      [`${name}.vmt`, `a { $basetexture ${name} }`],
      [`${name}.vtf`, vtfFile({ width: side, height: side, mips: [randomBytes(side * side * 4)] })],
    ]);
    // These five names and the refused textures, which fall back to concrete, bring all six stock
    // images into use.
    const stock = ['brick', 'metal', 'plaster', 'tile', 'wood'];
    const { summary } = await texture([...names, ...stock], Object.fromEntries(files));
    expect(summary).toMatchObject({ original: kept, generic: count - kept + stock.length, images: kept + 6 });
    expect(summary?.errors[0]).toContain(`: Map textures exceed ${reason}`);
  },
);
