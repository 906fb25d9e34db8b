import { vehicleDefinition } from '#content/definitions/vehicles/vehicleDefinition.ts';
import { cachedModelInspector } from '#content/projects/embeddedModel.ts';
import { inspectVehicleAsset } from '#content/projects/vehicles/inspectVehicleAsset.ts';
import { newVehicleProject } from '#content/projects/vehicles/newVehicle.ts';
import {
  type VehicleEntry,
  type VehicleProject,
  withOwnModel,
} from '#content/projects/vehicles/vehicleProject.ts';
import { assert } from '#core/checks.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { V } from '#core/vector.ts';
import { StudioPage } from '#studio/shared/page/studioPage.ts';
import { ProjectStore } from '#studio/shared/project/projectStore.ts';
import { missingPartsAdvice } from './editing/missingParts.ts';
import { transformModel } from './editing/modelTransform.ts';
import { assignObjects } from './editing/pivots.ts';
import { placementWarnings } from './editing/placementWarnings.ts';
import { armSeat } from './editing/rigEdits.ts';
import { sizeWarnings, unitWarnings, wheelWarnings } from './editing/sizeWarnings.ts';
import {
  boxesOf,
  draftOf,
  mountsOf,
  partsOf,
  presetOf,
  seatsOf,
  type VehicleDraft,
} from './editing/vehicleDraft.ts';
import { VehiclePreview } from './preview/vehiclePreview.ts';

export type PickedPoint = 'pivot' | 'seat' | 'mount';

interface Report {
  readonly ok: boolean;
  readonly errors: readonly string[];
  readonly warnings: readonly string[];
}

const failedReport = (error: string, warnings: readonly string[] = []): Report => ({
  ok: false,
  errors: [error],
  warnings,
});
const keptOrFirst = (id: string, table: ReadonlyMap<string, unknown>): string =>
  table.has(id) ? id : (table.keys().next().value ?? '');
const lastAtMost = (index: number, list: readonly unknown[]): number =>
  Math.max(0, Math.min(index, list.length - 1));

/** The Vehicle Workshop's state. It needs no DOM. */
export class VehicleWorkshop {
  readonly page = new StudioPage('Choose a preset or import a vehicle model.');
  readonly store = new ProjectStore<VehicleProject>(this.page, newVehicleProject(), {
    steps: 12,
    characters: 64 * 1024 * 1024,
  });
  /** For the project readers: decodes each model once. */
  readonly readOptions = { inspectModel: cachedModelInspector() };
  readonly preview = new VehiclePreview();

  selected = 0;
  partId = '';
  seatIndex = 0;
  collisionIndex = 0;
  mountId = '';
  /** The point that the next click on the model places. */
  pick: PickedPoint | undefined;
  showRig = true;
  /** The selected part's preview rotation, in degrees. */
  partAngle = 0;
  /** The model check of the current vehicle; undefined before the first. */
  report: Report | undefined;
  sizeText = '';
  /** What was chosen for the selected part and seat in the lists that have their own Apply button. */
  unapplied: { nodes?: readonly string[] | undefined; weapons?: readonly string[] | undefined } = {};
  /** The typed definition, until it is applied. */
  typedDefinition: string | undefined;

  constructor() {
    this.page.drafts.add({
      label: 'the typed configuration',
      isEdited: () => this.hasUnapplied,
      apply: () => {
        this.applyDefinition();
        this.#applyChoices();
      },
    });
  }

  get hasUnapplied(): boolean {
    const { nodes, weapons } = this.unapplied;
    return this.typedDefinition !== undefined || nodes !== undefined || weapons !== undefined;
  }

  dropUnapplied(): void {
    this.unapplied = {};
    this.typedDefinition = undefined;
  }

  get project(): VehicleProject {
    return this.store.project;
  }

  get current(): VehicleEntry {
    const entry = this.project.vehicles[this.selected];
    assert(entry, 'The project has no vehicle');
    return entry;
  }

  get draft(): VehicleDraft {
    return draftOf(this.current);
  }

  /** The current vehicle's definition as text. */
  get definitionText(): string {
    return JSON.stringify(this.draft, null, 2);
  }

  /** Replaces the definition by the typed one. A refused text stays as it is. */
  applyDefinition(): void {
    if (this.typedDefinition === undefined) return;
    // Normalised definitions are frozen, and may hold undefined members.
    const typed = withOwnModel(this.current.id, JSON.parse(this.typedDefinition));
    const definition = JSON.parse(JSON.stringify(vehicleDefinition(typed)));
    this.typedDefinition = undefined;
    this.#edit((_draft, entry) => Object.assign(entry, { definition }));
  }

  /**
   * Applies what was typed or chosen. Call it before something else changes the definition or what is selected, which would
   * outdate that.
   */
  applyTyped(): void {
    try {
      this.applyDefinition();
    } catch (cause) {
      throw new Error(`The typed configuration can't be applied. Correct it, or undo: ${reasonOf(cause)}`, {
        cause,
      });
    }
    this.#applyChoices();
  }

  #applyChoices(): void {
    const { nodes, weapons } = this.unapplied;
    this.unapplied = {};
    const objects = this.preview.objects();
    if (nodes) this.#edit((draft) => assignObjects(draft, this.partId, nodes, objects));
    if (weapons) this.#edit((draft) => armSeat(draft, this.seatIndex, weapons));
  }

  selectPart(id: string): void {
    if (this.unapplied.nodes) this.applyTyped();
    this.restPose();
    this.partId = id;
  }

  selectSeat(index: number): void {
    if (this.unapplied.weapons) this.applyTyped();
    this.seatIndex = index;
  }

  select(index: number): void {
    this.selected = index;
    this.partId = '';
    this.seatIndex = 0;
  }

  /** Edits the current vehicle, other than its model file, as one undo step. */
  change(edit: (draft: VehicleDraft, entry: VehicleEntry) => void): void {
    this.applyTyped();
    this.#edit(edit);
  }

  #edit(edit: (draft: VehicleDraft, entry: VehicleEntry) => void): void {
    const wasReady = this.report?.ok;
    this.restPose();
    this.store.change(() => edit(this.draft, this.current));
    this.update();
    // The import asks for missing parts, which this edit has assigned.
    if (this.report?.ok && !wasReady) this.page.forgetStatus();
  }

  /** Turns, scales or moves the current vehicle's model. */
  transformModel(transform: VehicleDraft['model']): void {
    const { preview, page } = this;
    let left: readonly string[] = [];
    this.change((draft, entry) => {
      left = transformModel(draft, presetOf(entry), transform, preview.holder, preview.objects());
    });
    if (left.length > 0)
      page.note(`Not at their object's origin, these pivots stayed where they are: ${left.join(', ')}`);
  }

  /** Loads the current vehicle's model if it changed, then updates. */
  async refresh(): Promise<void> {
    this.selected = lastAtMost(this.selected, this.project.vehicles);
    this.dropUnapplied();
    this.restPose();
    try {
      await this.preview.load(this.current.model);
    } finally {
      this.update();
    }
  }

  /** Brings the selections, the model check and the preview up to date with the current vehicle. */
  update(): void {
    const { draft, preview } = this;
    const partId = keptOrFirst(this.partId, partsOf(draft));
    if (partId !== this.partId) this.unapplied.nodes = undefined;
    this.partId = partId;
    this.mountId = keptOrFirst(this.mountId, mountsOf(draft));
    this.seatIndex = lastAtMost(this.seatIndex, seatsOf(draft));
    this.collisionIndex = lastAtMost(this.collisionIndex, boxesOf(draft));
    preview.arrange(draft);
    this.report = this.#checkModel();
    preview.drawMarkers(this.showRig ? draft : undefined, this.partId);
    if (this.partAngle !== 0) return;
    const [x, y, z] = preview
      .bounds()
      .getSize(new V())
      .toArray()
      .map((metres) => metres.toFixed(2));
    this.sizeText = preview.model ? `Model: ${x} m wide × ${y} m tall × ${z} m long` : '';
  }

  /** Ends the selected part's preview rotation. */
  restPose(): void {
    this.partAngle = 0;
    this.preview.restoreNodes();
  }

  #checkModel(): Report {
    const { current, draft, preview } = this;
    if (!preview.model) return failedReport('Import a self-contained vehicle GLB.');
    const wheels = wheelWarnings(draft, preview.objects());
    try {
      const definition = vehicleDefinition(withOwnModel(current.id, draft));
      const { ok, errors, warnings } = inspectVehicleAsset(preview.model, definition);
      return { ok, errors, warnings: [...warnings, ...this.#checkSize(warnings.length > 0), ...wheels] };
    } catch (failure) {
      const advice = [...missingPartsAdvice(draft), ...this.#checkSize(false), ...wheels];
      return failedReport(reasonOf(failure), advice);
    }
  }

  /** The model's scale, direction, place and size depend on each other in this order: reports the first that is wrong. */
  #checkSize(facesAside: boolean): readonly string[] {
    const { draft, preview } = this;
    const bounds = preview.bounds();
    const units = unitWarnings(draft, bounds);
    if (units.length > 0 || facesAside) return units;
    const place = placementWarnings(draft, preview.holder, preview.objects());
    return place.length > 0 ? place : sizeWarnings(draft, bounds);
  }
}
