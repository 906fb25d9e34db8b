import { Mountain } from 'lucide';
import { TOOL_PALETTE } from '#content/documents/creatorTool.ts';
import { LandDrawStroke } from '#content/documents/landDrawStroke.ts';
import type { TerrainGrid } from '#content/documents/terrainGrid.ts';
import { assert, isWithin } from '#core/checks.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { Vector3 } from '#scene/three.ts';
import { showTerrain } from '#studio/shared/runtime/groundMesh.ts';
import { edit } from '../editing/change.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { expansionPoint, isMiddleInSight, terrainHit } from '../picking/aim.ts';
import { showHelper } from '../viewport/showHelper.ts';
import type { ViewportHelpers } from '../viewport/viewportHelpers.ts';
import { type BrushSettings, BrushStroke } from './brushStroke.ts';
import type { MapTool, Press } from './mapTool.ts';

const STAMP_INTERVAL_MS = 100;
const RING_LIFT_METRES = 0.06;
const DEFAULT_RING_RADIUS_METRES = 6;

/** Brushes the ground. While the button is held only the ground's mesh changes; the release commits one command. */
export class TerrainTool implements MapTool {
  readonly label = 'Terrain';
  readonly icon = Mountain;
  readonly digit = 3;
  readonly help = 'Hold fire to brush terrain. Tab opens brushes, textures, water and map expansion.';
  readonly menuTitle = 'Terrain';
  readonly menuPanels = ['properties'] as const;
  readonly edits = 'terrain';
  readonly settings: BrushSettings = {
    brush: 'raise',
    radius: 6,
    strength: 0.25,
    softness: 1,
    height: 2,
    surface: 'grass',
  };
  stroke: BrushStroke | LandDrawStroke | undefined;
  readonly #workshop: MapWorkshop;
  /** The time of the last stamp, in milliseconds. */
  #lastBrush = 0;

  constructor(workshop: MapWorkshop) {
    this.#workshop = workshop;
  }

  /** Starts a stroke, or places a water region. */
  async click({ timeStamp }: Press): Promise<void> {
    if (this.stroke) return;
    const workshop = this.#workshop;
    const { brush, radius, strength, softness, height } = this.settings;
    const { data } = workshop.document;
    const terrain = data.terrain as TerrainGrid;
    const point = this.#aimedPoint();
    if (brush === 'extend') {
      if (!point) {
        workshop.note('Aim down toward the desired land height, within 300 meters.');
        return;
      }
      this.stroke = new LandDrawStroke({ bounds: data.bounds, terrain }, this.settings);
    } else {
      if (!point) return;
      assert(
        isWithin(radius, 1, 128) && isWithin(strength, 0.01, 10) && Number.isFinite(softness + height),
        'Check the brush radius, strength and height.',
      );
      if (brush === 'water') {
        const region = { x: point.x, z: point.z, width: 2 * radius, depth: 2 * radius, level: height };
        await edit(workshop, { action: 'water', regions: [...(data.water ?? []), region] });
        return;
      }
      this.stroke = new BrushStroke(terrain, brush, this.settings);
    }
    this.#stampStroke(timeStamp);
  }

  continueStroke(now: number): void {
    if (this.stroke && now - this.#lastBrush > STAMP_INTERVAL_MS) this.#stampStroke(now);
  }

  async finishStroke(): Promise<void> {
    // These reach as far as the cursor, while a stamp of the others would change the height once more.
    const { brush } = this.settings;
    if (brush === 'paint' || brush === 'extend') this.#stampStroke(this.#lastBrush);
    const stroke = this.stroke;
    this.cancelStroke();
    const command = stroke?.command();
    if (!command) return;
    await edit(this.#workshop, command);
    this.#workshop.note(
      stroke instanceof LandDrawStroke
        ? 'Land drawn. Ctrl+Z undoes the entire stroke.'
        : 'Terrain stroke applied. Undo restores the whole stroke.',
    );
  }

  /** Shows the document's ground again. */
  cancelStroke(): void {
    if (!this.stroke) return;
    this.stroke = undefined;
    const { world, document } = this.#workshop;
    if (world) showTerrain(world.map, document.data.terrain);
  }

  preview({ brushPreview: ring }: ViewportHelpers): void {
    const point = this.#aimedPoint();
    if (!point) return;
    ring.position.copy(point).y += RING_LIFT_METRES;
    ring.scale.setScalar(this.settings.radius || DEFAULT_RING_RADIUS_METRES);
    showHelper(ring, TOOL_PALETTE.terrain);
  }

  /**
   * Where the brush touches the ground, or the level of the land that it adds. A hill or a hole that the stroke makes doesn't
   * move the brush towards the viewer or away, and what it has levelled doesn't hide the ground behind.
   */
  #aimedPoint(): Vector3 | undefined {
    const { brush, height } = this.settings;
    if (brush === 'extend') return expansionPoint(this.#workshop, height);
    const found = terrainHit(this.#workshop);
    if (!this.stroke || brush === 'raise' || brush === 'lower') return found?.point;
    const shown = terrainHit(this.#workshop, this.stroke.data.terrain);
    return (found && shown && shown.distance > found.distance ? shown : found)?.point;
  }

  #stampStroke(now: number): void {
    const { world } = this.#workshop;
    if (!this.stroke || !world) return;
    this.#lastBrush = now;
    const point = this.#aimedPoint();
    if (this.stroke instanceof BrushStroke) {
      const { last } = this.stroke;
      // Past the top of a hill, the cursor leaps over the ground behind it.
      if (!point || (last && !isMiddleInSight(this.#workshop, last, point))) this.stroke.lift();
    }
    if (!point) return;
    try {
      this.stroke.stamp(point.x, point.z);
    } catch (failure) {
      this.#workshop.note(`${reasonOf(failure)} Release to keep the land already drawn.`);
    }
    showTerrain(world.map, this.stroke.data.terrain);
  }
}
