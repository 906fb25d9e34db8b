// The report of a map import. The author reads it as JSON, so the fields' names and order are visible.
import type { MapDocument } from '#content/documents/mapDocument.ts';

type TextureImport = {
  /** Materials with their own texture. */
  original: number;
  /** Materials with a stock replacement. */
  generic: number;
  missing: string[];
  replacements: { material: string; replacement: string }[];
  errors: string[];
  images: number;
  /** The size of the embedded PNG files, before base64. */
  embeddedBytes: number;
};

export type DoorFit = {
  /** Doors that can open in one direction only. */
  oneWay: number;
  /** Doors that can't open. */
  needsFit: { id: string; label: string; reason: string }[];
};

type DoorConversion = {
  count: number;
  skipped: { id: string; reason: string }[];
  genericReplacements: number;
  fit: DoorFit;
};

export type BspImportReport = {
  format: 'Source BSP';
  version: number;
  triangles: number;
  /** Meshes and spawns together. */
  meshObjects: number;
  materials: string[];
  spawnCount: number;
  skippedFaces: number;
  skippedDisplacements: number;
  unsupportedEntities: Record<string, number>;
  warnings: string[];
  /** Added by the later steps of the Studio's import. */
  textureImport?: TextureImport;
  doorConversion?: DoorConversion;
};

export type ImportedMap = MapDocument & { data: { importReport: BspImportReport } };

/** The warnings of every import. Later steps remove those that they make untrue. */
export const IMPORT_WARNINGS = {
  materials:
    'Preview materials only: Source VMT/VTF textures, lightmaps, embedded assets and external models are not converted.',
  brushEntities:
    'Brush entities are static selectable meshes; Source scripts, triggers, doors, lifts, water and physics behavior are not emulated.',
  propDoors: 'Prop doors are recorded as markers; missing models do not create visible or working doors.',
  collision: 'Collision follows imported visible triangles; invisible clip brushes are not converted.',
} as const;
