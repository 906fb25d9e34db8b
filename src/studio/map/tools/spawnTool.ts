import { PackagePlus } from 'lucide';
import { TOOL_PALETTE } from '#content/documents/creatorTool.ts';
import { roundFloatNoise } from '#content/documents/placement.ts';
import { assert } from '#core/checks.ts';
import { transformProblem } from '#game/sandbox/workflow/transformPreview.ts';
import { select } from '../editing/selection.ts';
import { hangingZoneNote } from '../editing/zoneFloor.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { NO_SURFACE, surfaceHit } from '../picking/aim.ts';
import { placeBox, showHelper } from '../viewport/showHelper.ts';
import type { ViewportHelpers } from '../viewport/viewportHelpers.ts';
import { turnKeys } from './hints.ts';
import type { MapTool, PendingPlacement, Press, SpawnSettings } from './mapTool.ts';
import { TEMPLATE_PREFIX } from './snapping.ts';
import { spawnObject } from './spawnObject.ts';

/** Places the chosen asset. */
export class SpawnTool implements MapTool {
  readonly label = 'Spawn';
  readonly icon = PackagePlus;
  readonly digit = 1;
  get help(): string {
    return `Aim the ghost; wheel raises / lowers, Alt + wheel adjusts 1 cm, ${turnKeys()} rotates; click spawns. Right click / Escape resets height; right click with a free cursor enters the world.`;
  }
  readonly menuTitle = 'Spawn';
  readonly menuPanels = ['library'] as const;
  readonly edits = 'selection';
  readonly placement: SpawnPlacement;
  readonly #workshop: MapWorkshop;

  constructor(workshop: MapWorkshop) {
    this.#workshop = workshop;
    this.placement = new SpawnPlacement(workshop);
  }

  async click({ altKey }: Press): Promise<void> {
    const workshop = this.#workshop;
    const hit = surfaceHit(workshop);
    if (!hit) {
      workshop.note(NO_SURFACE);
      return;
    }
    const isTemplate = this.placement.asset.startsWith(TEMPLATE_PREFIX);
    const placed = spawnObject(workshop, hit, altKey, crypto.randomUUID());
    const problem = transformProblem([placed.object], workshop.document.data.bounds);
    assert(!problem, problem);
    await workshop.tool.submit<'spawn'>(placed);
    select(workshop, placed.object.id);
    const done = isTemplate
      ? 'Workshop door placed. Its properties are editable for this map.'
      : 'Object placed.';
    workshop.note(hangingZoneNote(workshop) ?? done);
  }

  preview({ spawnPreview: ghost }: ViewportHelpers, freely: boolean): void {
    const workshop = this.#workshop;
    const hit = surfaceHit(workshop);
    if (!hit) return;
    try {
      const { object } = spawnObject(workshop, hit, freely, 'preview');
      placeBox(ghost, object);
      const problem = transformProblem([object], workshop.document.data.bounds);
      showHelper(ghost, TOOL_PALETTE[problem ? 'invalid' : 'spawn']);
    } catch {
      // A click says what is wrong with the asset or its settings.
    }
  }
}

class SpawnPlacement implements PendingPlacement, SpawnSettings {
  readonly isActive = true;
  readonly verb = 'spawns';
  readonly cancelled = 'Spawn height cancelled. Rotation setting retained.';
  readonly entersWorld = true;
  asset = 'block';
  yaw = 0;
  scale = 1;
  previewHeight = 0;
  readonly #workshop: MapWorkshop;

  constructor(workshop: MapWorkshop) {
    this.#workshop = workshop;
  }

  chooseAsset(id: string): void {
    // The library is also open beside the other tools.
    if (id !== this.asset) this.#workshop.currentTool.placement?.raiseTo(0);
    this.asset = id;
    this.#workshop.redraw();
  }

  raiseTo(height: number): void {
    this.previewHeight = height;
  }

  turn(degrees: number): void {
    this.yaw = roundFloatNoise((this.yaw + degrees + 360) % 360);
    this.#workshop.note(`Placement rotation: ${this.yaw}°. Click to place.`);
  }

  reset(): void {
    this.previewHeight = 0;
  }

  cancel(): void {
    this.reset();
  }
}
