// An edit command for a map document, as passed to the editor, stored in history and exposed to packages.
import type { PlainRecord } from '#core/plainData.ts';
import type { MapObject, ObjectGroup, WaterRegion } from './mapDocument.ts';
import type { Expansion, TerrainSurface } from './terrainGrid.ts';

export type Transform = Partial<Pick<MapObject, 'position' | 'yaw' | 'size'>>;

export interface EditorActions {
  /** Runs commands in order as one undo step. Batches don't nest. */
  batch: { commands: SingleCommand[] };
  spawn: { object: MapObject; dependency?: { key: string; version: string } };
  replace: { id: string; object: MapObject };
  manipulate: { id: string; transform: Transform };
  configure: { id: string; properties: PlainRecord };
  atmosphere: { settings?: PlainRecord };
  remove: { id: string };
  group: { group: ObjectGroup };
  ungroup: { id: string };
  'terrain.expand': Expansion;
  'terrain.style': { surface: TerrainSurface; textureScale: number; clearPaint?: boolean };
  'terrain.paint': { surface: TerrainSurface; indices: number[] };
  water: { regions?: WaterRegion[] };
  terrain: { samples: { index: number; height: number }[] };
}

type EditorAction = keyof EditorActions;
export type EditorCommand = {
  [Action in EditorAction]: { action: Action } & EditorActions[Action];
}[EditorAction];
export type SingleCommand = Exclude<EditorCommand, { action: 'batch' }>;
