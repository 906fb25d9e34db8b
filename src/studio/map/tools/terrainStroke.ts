// Terrain strokes. While the button is held only the ground's mesh changes; the release commits one command.
import { input } from '#client/input/deviceInput.ts';
import type { EditorCommand } from '#content/documents/editorCommand.ts';
import { LandDrawStroke } from '#content/documents/landDrawStroke.ts';
import { brushSamples } from '#content/documents/terrainBrush.ts';
import type { TerrainGrid, TerrainSurface } from '#content/documents/terrainGrid.ts';
import { assert, isWithin } from '#core/checks.ts';
import { cloneData } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { Vector3 } from '#scene/three.ts';
import { showTerrain } from '../../shared/runtime/groundMesh.ts';
import { cancelStroke, edit } from '../editing/change.ts';
import type { MapWorkshop, Stroke } from '../mapWorkshop.ts';
import { expansionPoint, terrainHit } from '../picking/aim.ts';

type BrushStroke = Exclude<Stroke, { land: unknown }>;

const STAMP_INTERVAL_MS = 100;

/** Starts a stroke, or places a water region. `now` is in milliseconds. */
export async function beginStroke(workshop: MapWorkshop, now: number): Promise<void> {
  if (workshop.working || workshop.testing || workshop.stroke) return;
  const settings = { ...workshop.terrain };
  const { brush, radius, strength, softness, height } = settings;
  const { data } = workshop.document;
  if (brush === 'extend') {
    if (!expansionPoint(workshop)) {
      workshop.note('Aim down toward the desired land height, within 300 meters.');
      return;
    }
    workshop.stroke = {
      land: new LandDrawStroke({ bounds: data.bounds, terrain: data.terrain as TerrainGrid }, settings),
    };
  } else {
    const hit = terrainHit(workshop);
    if (!hit) return;
    assert(
      isWithin(radius, 1, 128) && isWithin(strength, 0.01, 10) && Number.isFinite(softness + height),
      'Check the brush radius, strength and height.',
    );
    if (brush === 'water') {
      const region = { x: hit.point.x, z: hit.point.z, width: 2 * radius, depth: 2 * radius, level: height };
      await edit(workshop, { action: 'water', regions: [...(data.water ?? []), region] });
      return;
    }
    workshop.stroke = { settings, grid: cloneData(data.terrain as TerrainGrid), changed: new Set() };
  }
  stampStroke(workshop, now);
}

/** Call once per frame. */
export function continueStroke(workshop: MapWorkshop, now: number): void {
  if (workshop.stroke && now - workshop.lastBrush > STAMP_INTERVAL_MS) stampStroke(workshop, now);
}

function stampStroke(workshop: MapWorkshop, now: number): void {
  const { stroke, world } = workshop;
  if (!stroke || !world) return;
  workshop.lastBrush = now;
  const point = 'land' in stroke ? expansionPoint(workshop) : terrainHit(workshop)?.point;
  if (!point) return;
  if ('land' in stroke) {
    try {
      stroke.land.stamp(point.x, point.z);
    } catch (failure) {
      workshop.note(`${reasonOf(failure)} Release to keep the land already drawn.`);
    }
  } else stampBrush(stroke, point);
  showTerrain(world.map, 'land' in stroke ? stroke.land.data.terrain : stroke.grid);
}

function stampBrush(stroke: BrushStroke, point: Vector3): void {
  const { grid, changed, settings } = stroke;
  const { brush, height: target } = settings;
  if (brush === 'extend' || brush === 'water') return;
  if (brush === 'paint') {
    paint(stroke, point);
    return;
  }
  const opposite = brush === 'raise' ? 'lower' : brush === 'lower' ? 'raise' : brush;
  const mode = input.isDown('ShiftLeft', 'ShiftRight') ? opposite : brush;
  for (const { index, height } of brushSamples(grid, { ...settings, mode, target, x: point.x, z: point.z })) {
    grid.heights[index] = height;
    changed.add(index);
  }
}

function paint({ grid, changed, settings: { radius, surface } }: BrushStroke, point: Vector3): void {
  const { width, depth, cell, origin } = grid;
  grid.paint ??= new Array<TerrainSurface>(width * depth).fill(grid.surface ?? 'plain');
  const x = point.x - origin[0];
  const z = point.z - origin[2];
  const first = (centre: number): number => Math.max(0, Math.floor((centre - radius) / cell));
  for (let row = first(z); row < depth && row * cell <= z + radius; row++) {
    for (let column = first(x); column < width && column * cell <= x + radius; column++) {
      if (Math.hypot(column * cell - x, row * cell - z) > radius) continue;
      grid.paint[row * width + column] = surface;
      changed.add(row * width + column);
    }
  }
}

export async function finishStroke(workshop: MapWorkshop): Promise<void> {
  const { stroke } = workshop;
  if (!stroke) return;
  cancelStroke(workshop);
  const command = 'land' in stroke ? stroke.land.command() : brushCommand(stroke);
  if (!command) return;
  await edit(workshop, command);
  workshop.note(
    'land' in stroke
      ? 'Land drawn. Ctrl+Z undoes the entire stroke.'
      : 'Terrain stroke applied. Undo restores the whole stroke.',
  );
}

function brushCommand({ settings, grid, changed }: BrushStroke): EditorCommand | undefined {
  const indices = [...changed];
  if (indices.length === 0) return undefined;
  if (settings.brush === 'paint') return { action: 'terrain.paint', indices, surface: settings.surface };
  return {
    action: 'terrain',
    samples: indices.map((index) => ({ index, height: grid.heights[index] ?? 0 })),
  };
}
