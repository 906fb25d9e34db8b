import type { GltfJson } from '#content/definitions/selfContainedGlb.ts';
import { vehicleDefinition } from '#content/definitions/vehicles/vehicleDefinition.ts';
import type { StockDefinition, VehicleDefinition } from '#content/definitions/vehicles/vehicleSchema.ts';
import { BOAT_TYPES } from '#content/stock/boats.ts';
import { VEHICLES } from '#content/stock/vehicles.ts';
import type { HitBox } from '#content/stock/vehicleTypes.ts';
import type { CleanUp } from '#core/disposal.ts';
import { cloneData, freezeData, isRecord } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import type { Object3D } from '#scene/three.ts';
import { instantiateVehicle, loadVehicleModel, type VehicleInstance } from './vehicleModels.ts';

interface VehicleRecord {
  /** The package id. */
  readonly owner: string;
  readonly definition: VehicleDefinition;
  /** The parsed model; never set in a headless registry. */
  template?: Object3D;
  pending?: Promise<void>;
  /** The model's glTF JSON, once it has passed its checks. */
  metadata?: GltfJson;
  /** Set by `loadAll`; the type is then unavailable for good. */
  error?: Error;
}

interface VehicleLoadFailure {
  readonly id: string;
  readonly owner: string;
  readonly error: Error;
}

/**
 * The stock boats' hulls are as high as their sides, so that they don't pass below a jetty with their crew, but open above
 * the deck, on which dropped items lie. They aren't in the stock rows, which packages' boats extend.
 */
const BOAT_HULL: readonly HitBox[] = [
  { x: 0, y: 0, z: 0.5, w: 2.6, h: 0.7, l: 6.5 },
  { x: -1.1, y: 0.55, z: 0.5, w: 0.4, h: 0.4, l: 6.5 },
  { x: 1.1, y: 0.55, z: 0.5, w: 0.4, h: 0.4, l: 6.5 },
  { x: 0, y: 0.55, z: -2.3, w: 1.8, h: 0.4, l: 0.9 },
  { x: 0, y: 0.55, z: 3.4, w: 1.8, h: 0.4, l: 0.7 },
];

const STOCK = new Map<string, StockDefinition>([
  ...Object.entries(VEHICLES),
  ...Object.entries(BOAT_TYPES).map(
    ([id, row]) => [id, { ...row, kind: 'boat', hitBoxes: BOAT_HULL }] as const,
  ),
]);

/** Every vehicle and boat type that a world can build: the stock ones, and those of packages with their models. */
export class VehicleRegistry implements Restorable {
  /** In registration order. */
  readonly records = new Map<string, VehicleRecord>();
  /** Models are checked but not parsed. */
  readonly headless: boolean;
  closed = false;

  constructor({ headless = false }: { readonly headless?: boolean } = {}) {
    this.headless = headless;
  }

  capture(): CleanUp {
    return captureGrowth(this.records);
  }

  /** Registers a package's definition; returns its id. */
  define(owner: string, id: string, value: unknown): string {
    this.#requireOpen();
    const isOwnId =
      typeof id === 'string' && /^[A-Za-z][\w.-]{0,127}$/.test(id) && id.startsWith(`${owner}.`);
    if (!isOwnId || this.records.has(id)) {
      throw new Error('Vehicle IDs must be unique and begin with their package ID');
    }
    if (!isRecord(value) || !value.model)
      throw new Error('Registered vehicles need a self-contained GLB model');
    this.records.set(id, { owner, definition: freezeData(vehicleDefinition(value)) });
    return id;
  }

  has(id: string): boolean {
    const record = this.records.get(id);
    return record ? !record.error : STOCK.has(id);
  }

  /** Returns a copy. */
  get(id: string): VehicleDefinition | StockDefinition {
    const record = this.records.get(id);
    if (record?.error) throw new Error(`Vehicle unavailable: ${id}: ${record.error.message}`);
    const definition = record?.definition ?? STOCK.get(id);
    if (!definition) throw new Error(`Unknown vehicle: ${id}`);
    return cloneData(definition);
  }

  /** The available ids, stock ones first. */
  list(): string[] {
    return [...STOCK.keys(), ...this.records.keys()].filter((id) => this.has(id));
  }

  /** Loads and checks a type's model. Concurrent calls share one load; after a failure, the next call retries. */
  async ready(id: string): Promise<void> {
    this.#requireOpen();
    const record = this.records.get(id);
    if (!record) return void this.get(id);
    if (record.error) throw record.error;
    const url = record.definition.model?.url;
    if (record.metadata || url === undefined) return;
    record.pending ??= this.#load(id, record, url).finally(() => {
      record.pending = undefined;
    });
    await record.pending;
  }

  /** Loads every model in turn. A type whose model fails becomes unavailable; the others are unaffected. */
  async loadAll({
    onError,
  }: {
    onError?(failure: VehicleLoadFailure): void;
  } = {}): Promise<VehicleLoadFailure[]> {
    const failures: VehicleLoadFailure[] = [];
    for (const [id, record] of this.records) {
      try {
        await this.ready(id);
      } catch (cause) {
        record.error = cause instanceof Error ? cause : new Error(reasonOf(cause));
        const failure = { id, owner: record.owner, error: record.error };
        failures.push(failure);
        onError?.(failure);
      }
    }
    return failures;
  }

  /** A new rigged copy of a registered type's model; undefined for a stock type. */
  instance(id: string): VehicleInstance | undefined {
    const record = this.records.get(id);
    if (record?.error || (this.closed && !STOCK.has(id))) throw new Error(`Vehicle model unavailable: ${id}`);
    if (!record) return undefined;
    if (!this.headless && !record.template) {
      throw new Error(`Vehicle model is not ready: ${id}. Await game.vehicles.ready(type) first.`);
    }
    return instantiateVehicle(record.definition, record.template);
  }

  /** Frees the templates. Existing instances keep working. */
  dispose(): void {
    this.closed = true;
    for (const { template } of this.records.values())
      if (template) releaseVisual(template, { textures: true });
    this.records.clear();
  }

  #requireOpen(): void {
    if (this.closed) throw new Error('Vehicle library is closed');
  }

  async #load(id: string, record: VehicleRecord, url: string): Promise<void> {
    const { scene, description } = await loadVehicleModel(id, record.definition, url, this.headless);
    if (this.closed) {
      if (scene) releaseVisual(scene, { textures: true });
      throw new Error('Vehicle library closed during model loading');
    }
    record.template = scene;
    record.metadata = description;
  }
}
