/*
 * Turns generated kit models into GLB files that carry their own palette, and writes the list of
 * their placement data. For a catalogue entry, writeStockAssets reads the kit file that
 * modelSettings names; stockAsset splits it into JSON and geometry, appends the palette and
 * settles the box. Models are written first, then files without an entry are removed, and the list
 * comes last, so an error on the way leaves the former list in place.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  type AssetFile,
  type ModelBox,
  STOCK_LIST,
  STOCK_MODEL_FOLDER,
} from '#content/packages/assetTable.ts';
import { MODELS } from '#content/stock/models.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { type ModelMeasures, storedMeasures } from '#scene/staticModels/modelMeasures.ts';
import { modelSettings, type ResolvedModelSettings } from '#scene/staticModels/modelSettings.ts';
import { filesBelow } from '../../build/fileTimes.mjs';
import { removeFile } from '../../build/removeFile.mjs';
import { writeAtomically } from '../generateAssets.ts';
import { glbContainer } from '../glb.ts';
import { STOCK_MODELS, type StockModel } from './catalogue.ts';

/** The parts of the JSON that `encodeGlb` writes and this module reads. */
interface KitFile {
  readonly nodes: readonly object[];
  readonly bufferViews: readonly object[];
  /** Only positions have bounds. */
  readonly accessors: readonly {
    readonly min?: Vector3Tuple;
    readonly max?: Vector3Tuple;
  }[];
  readonly extras?: unknown;
}

/**
 * A GLB starts with a 12-byte file header and the 8-byte header of its JSON chunk, whose length
 * field is at byte 12.
 */
const JSON_START = 20;
const CHUNK_HEADER_BYTES = 8;

const toMillimetres = (metres: number): number => Math.round(metres * 1000) / 1000;

/** Derives the stock assets and their list from the generated kits in an application folder, and removes others. */
export function writeStockAssets(application: string): void {
  const read = (path: string) => readFileSync(join(application, path));
  const update = (path: string, bytes: Uint8Array) => {
    const file = join(application, path);
    // The existence test comes first because reading an absent file would throw. Equal bytes are
    // not written again, so the file keeps its modification time.
    if (!existsSync(file) || !read(path).equals(bytes)) writeAtomically(file, bytes);
  };
  const palette = read(`${MODELS.base}palette.png`);
  const list = STOCK_MODELS.map((entry) => {
    const settings = modelSettings(MODELS, entry.model);
    const { record, glb } = stockAsset(entry, settings, read(settings.file), palette);
    update(record.url, glb);
    return [entry.model.replace('/', ':'), record] as const;
  });
  const urls = new Set(list.map(([, { url }]) => url));
  for (const file of filesBelow(application, STOCK_MODEL_FOLDER.slice(0, -1))) {
    if (!urls.has(file)) removeFile(join(application, file));
  }
  update(STOCK_LIST, Buffer.from(JSON.stringify(Object.fromEntries(list))));
}

/** Turns a kit's model file into a stock asset: a self-contained GLB in metres, and its placement data. */
function stockAsset(
  { model, label, category, snap, box, collision, piece }: StockModel,
  settings: ResolvedModelSettings,
  kitFile: Buffer,
  palette: Buffer,
): { record: AssetFile; glb: Uint8Array } {
  const jsonEnd = JSON_START + kitFile.readUInt32LE(12);
  const { extras, ...json } = JSON.parse(kitFile.toString('utf8', JSON_START, jsonEnd)) as KitFile;
  const geometry = kitFile.subarray(jsonEnd + CHUNK_HEADER_BYTES);
  const { scale } = settings;
  // The palette goes behind the geometry in the same buffer, so the existing byte offsets stay
  // valid. Its buffer view is added last: after five views, numbered 0 to 4, the image refers to
  // view 5.
  const selfContained = {
    ...json,
    nodes: json.nodes.map((node) => (scale === 1 ? node : { ...node, scale: [scale, scale, scale] })),
    images: [{ bufferView: json.bufferViews.length, mimeType: 'image/png' }],
    bufferViews: [
      ...json.bufferViews,
      { buffer: 0, byteOffset: geometry.length, byteLength: palette.length },
    ],
    buffers: [{ byteLength: geometry.length + palette.length }],
  };
  const creator = {
    label,
    category,
    snap,
    ...(collision && { collision }),
    ...(piece && { piece }),
    ...(box ?? measuredBox(model, json, storedMeasures(extras, settings), scale)),
  };
  return {
    glb: glbContainer(Buffer.from(JSON.stringify(selfContained)), Buffer.concat([geometry, palette])),
    record: { type: 'model', url: `${STOCK_MODEL_FOLDER}${model}.glb`, creator },
  };
}

/**
 * Gives the box of a model whose entry brings none. The measures are used as they come, while the
 * accessor bounds are multiplied by the scale here. Accessors without bounds count as Infinity, so
 * they never win the minimum.
 */
function measuredBox(
  model: string,
  { accessors }: Pick<KitFile, 'accessors'>,
  measures: ModelMeasures | undefined,
  scale: number,
): ModelBox {
  if (!measures) throw new Error(`${model} has no stored measures`);
  // The measures are of the centred model; the offset leads from the file's origin to theirs.
  const lowest = (axis: number) => scale * Math.min(...accessors.map(({ min }) => min?.[axis] ?? Infinity));
  const { minX, maxX, minY, maxY, minZ, maxZ } = measures.box;
  const rounded = (x: number, y: number, z: number): Vector3Tuple => [
    toMillimetres(x),
    toMillimetres(y),
    toMillimetres(z),
  ];
  // If x runs from 0 to 4 in the file at scale 1, and from -2 to 2 in the measures, the size is 4
  // and the offset 0 - (-2) = 2.
  return {
    size: rounded(maxX - minX, maxY, maxZ - minZ),
    offset: rounded(lowest(0) - minX, lowest(1) - minY, lowest(2) - minZ),
    footprint: measures.footprint,
  };
}
