// Gives each material of an imported map its own diffuse texture, or else a stock replacement.
import { deflateSync } from 'node:zlib';
import type { MapMaterial } from '#content/documents/meshGeometry.ts';
import { IMPORT_WARNINGS, type ImportedMap } from '#content/source/maps/importReport.ts';
import type { MaterialProperties } from '#content/source/sourceMaterial.ts';
import { decodeSourceVtf } from '#content/source/textures/sourceVtf.ts';
import { clamp } from '#core/math.ts';
import { pngFile, pngScanlines, type RawImage } from '#core/png.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { contentReader, type MaterialLookup } from './contentReader.ts';
import { ImageTable } from './imageTable.ts';
import { materialPath } from './materialFiles.ts';
import { materialResolver } from './materialResolver.ts';
import { category, readStockTextures } from './stockTextures.ts';

interface MaterialOptions {
  /** Source content folders, in the order to search them. */
  readonly roots?: readonly string[];
  /** Whether to use stock replacements. Default: true. */
  readonly generic?: boolean;
  readonly stockFolder: string;
}

/**
 * A material as saved in the map, with a note of where its texture came from. `missing` means that
 * it has none and shows a plain color.
 */
interface ImportedMaterial extends MapMaterial {
  readonly origin: 'source' | 'generic' | 'missing';
}

const WARNING =
  'Diffuse textures and UVs converted; missing originals use labeled CC0 generic replacements when enabled. Lightmaps, normal maps, cubemaps and Source shaders are not reproduced.';

/** Changes the document in place. A problem with one material goes into the report, and doesn't fail the import. */
export async function applySourceMaterials(
  document: ImportedMap,
  bspBytes: Uint8Array,
  { roots, generic = true, stockFolder }: MaterialOptions,
): Promise<ImportedMap> {
  const { data, compatibility } = document;
  const report = data.importReport;
  const lookup = await contentReader(bspBytes, roots);
  // With replacements off, the empty map makes `replacementFor` return undefined for every name
  // and reserves no room in the table.
  const stock = generic ? await readStockTextures(stockFolder) : new Map<string, Buffer>();
  // All stock images are reserved before the first own texture is added, so replacements still fit
  // once the map's textures have used up the rest.
  const table = new ImageTable([...stock.values()]);
  const resolveMaterial = materialResolver(lookup);
  const embedTexture = textureEmbedder(lookup, table);
  // Image ids by category. A stock texture is embedded when the first material needs it, and later
  // ones reuse its id.
  const stockIds = new Map<string, string>();
  const materials = new Map<string, ImportedMaterial>();
  const errors: string[] = [];

  function replacementFor(name: string) {
    const replacement = category(name);
    const png = stock.get(replacement);
    if (!png) return undefined;
    const texture = stockIds.get(replacement) ?? table.addReserved(png);
    stockIds.set(replacement, texture);
    return { texture, replacement };
  }

  // One material at a time, in the report's order. That order decides which textures still fit
  // when the table runs full.
  for (const name of report.materials) {
    // Declared outside the `try`, so that opacity and alpha test survive if only the texture
    // fails.
    let properties: MaterialProperties = {};
    let own: string | undefined;
    try {
      properties = (await resolveMaterial(name)) ?? {};
      const { $basetexture } = properties;
      // An empty name or a block counts as having no texture, which leads to a replacement without
      // an error.
      if ($basetexture && typeof $basetexture === 'string') own = await embedTexture($basetexture);
    } catch (error) {
      errors.push(`${name}: ${reasonOf(error)}`);
    }
    // An own texture passes no `replacement`, and `mapMaterial` derives the origin from that.
    materials.set(name, mapMaterial(name, properties, own ? { texture: own } : replacementFor(name)));
  }

  const namesFrom = (origin: string) => report.materials.filter((n) => materials.get(n)?.origin === origin);
  // Replaces the document's materials and images as a whole. The images are those that the table
  // has stored, so reserved but unused stock textures stay out.
  data.materials = Object.fromEntries(materials);
  data.images = Object.fromEntries(table.images);
  document.compatibility = { ...compatibility, apis: { ...compatibility.apis, texturedMeshes: 1 } };
  report.textureImport = {
    original: namesFrom('source').length,
    generic: namesFrom('generic').length,
    missing: namesFrom('missing'),
    replacements: namesFrom('generic').map((material) => ({ material, replacement: category(material) })),
    errors,
    images: table.images.size,
    embeddedBytes: table.bytes,
  };
  // The geometry import's sentence about materials is outdated by now, and the new one takes its
  // place at the top.
  report.warnings = [WARNING, ...report.warnings.filter((text) => text !== IMPORT_WARNINGS.materials)];
  return document;
}

/** Returns a cached function from a texture's name to its image id, or to undefined if no source has it. */
function textureEmbedder(lookup: MaterialLookup, table: ImageTable) {
  // Keyed by normalized path, so that different spellings of a texture's name share one decode.
  const ids = new Map<string, string | undefined>();
  return async (name: string): Promise<string | undefined> => {
    const path = materialPath(name, 'vtf');
    // Tests with `has` because undefined is a valid entry: a texture that no source has is looked
    // up just once. A failure stores nothing, so each material that uses a broken texture reports
    // its own error.
    if (!ids.has(path)) {
      const vtf = await lookup(path);
      ids.set(path, vtf && table.add(() => pngRgba(decodeSourceVtf(vtf))));
    }
    return ids.get(path);
  };
}

const pngRgba = (image: RawImage): Uint8Array => pngFile(image, deflateSync(pngScanlines(image)));

/**
 * Builds the saved material from its properties and the texture chosen for it. A stock texture
 * comes with `replacement` set, so that is tested before `texture` when the origin is chosen;
 * otherwise generic materials would count as `source`.
 */
function mapMaterial(
  name: string,
  { $alpha, $alphatest }: MaterialProperties,
  { texture, replacement }: Pick<MapMaterial, 'texture' | 'replacement'> = {},
): ImportedMaterial {
  return {
    color: texture ? 0xffffff : 0x999999,
    ...(texture && { texture }),
    opacity: opacityOf(name, $alpha),
    alphaTest: $alphatest === '1' ? 0.5 : 0,
    roughness: /metal/i.test(name) ? 0.6 : 0.9,
    origin: replacement ? 'generic' : texture ? 'source' : 'missing',
    ...(replacement && { replacement }),
  };
}

/**
 * Without `$alpha`, the name decides: `Glass/Window01` gets 0.4, `marble` gets 1. A given number
 * is kept between 0.05 and 1, so 0.02 becomes 0.05 and the surface never vanishes entirely. Blocks
 * and text that isn't a number give 1.
 */
function opacityOf(name: string, alpha: unknown): number {
  if (alpha === undefined) return /glass|window|fence|grate/i.test(name) ? 0.4 : 1;
  const value = typeof alpha === 'string' ? Number(alpha) : Number.NaN;
  return Number.isFinite(value) ? clamp(value, 0.05, 1) : 1;
}
