/*
 * Builds saved content documents from a few inputs and defaults. The map builder makes flat
 * terrain data, then hands it to the general wrapper, so both return only what the envelope
 * validator has accepted.
 */
import { validateEnvelope } from './envelopeCheck.ts';
import {
  type ContentEnvelope,
  type ContentKind,
  FORMAT_VERSION,
  type MapData,
  type MapDocument,
} from './mapDocument.ts';

type EnvelopeOptions = Partial<Pick<ContentEnvelope, 'version' | 'dependencies' | 'compatibility'>>;

/** Wraps data in a validated document envelope. */
export function envelope<Data>(
  kind: ContentKind,
  id: string,
  label: string,
  data: Data,
  { version = '1.0.0', dependencies = [], compatibility = { apis: { world: 1 } } }: EnvelopeOptions = {},
): ContentEnvelope<Data> {
  // The default list and record are created on each call, so documents do not share them.
  return validateEnvelope({
    magic: 'ZBM' as const,
    formatVersion: FORMAT_VERSION,
    kind,
    id,
    version,
    label,
    compatibility,
    dependencies,
    data,
  }) as ContentEnvelope<Data>;
}

/** An empty, flat, square map with sides of `size` metres. */
export function newMap({ id = 'untitled', label = 'Untitled map', size = 128 } = {}): MapDocument {
  // Written as a negated range so that NaN is refused too.
  if (!(size >= 8 && size <= 8192)) throw new Error('Invalid map size');
  const edge = size / 2;
  // 17 samples a side enclose 16 cells: a size of 128 gives cells of 8, reaching from -64 to 64.
  const samples = 17;
  const data: MapData = {
    bounds: { minX: -edge, maxX: edge, minZ: -edge, maxZ: edge },
    spawn: [0, 0, 0],
    terrain: {
      width: samples,
      depth: samples,
      cell: size / (samples - 1),
      origin: [-edge, 0, -edge],
      heights: new Array<number>(samples * samples).fill(0),
    },
    atmosphere: { sky: 0x94b7ce, fog: 0x94b7ce, light: 1 },
    objects: [],
    markers: {},
  };
  return envelope('map', id, label, data) as MapDocument;
}
