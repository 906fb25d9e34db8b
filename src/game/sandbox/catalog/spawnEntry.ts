import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import type { ObjectModelDefinition } from '#content/definitions/objects/objectModels.ts';
import type { AssemblyDefinition } from '#content/documents/assembly.ts';
import type { Vector3Like, Vector3Tuple } from '#core/vector.ts';
import type { RoleLook } from '#simulation/roles/role.ts';

export type SpawnKind = 'prop' | 'item' | 'npc' | 'vehicle' | 'boat' | 'object' | 'assembly';

/** The pack that an entry belongs to. */
export interface SpawnSource {
  /** "base", a package id, or "mode." plus a mode id. */
  readonly source: string;
  readonly sourceLabel: string;
}

export const BASE_SOURCE: SpawnSource = Object.freeze({ source: 'base', sourceLabel: 'Base Content' });
export const DEFAULT_CATEGORY = 'Other';

/** What a thumbnail shows instead of the content's stock model. */
export interface SpawnPreview {
  /** URL of a ready-made picture. */
  readonly preview?: string;
  readonly previewModel?: ObjectModelDefinition;
  readonly previewAssembly?: AssemblyDefinition;
  /** The models that the parts of `previewAssembly` use, by id. */
  readonly previewModels?: Readonly<Record<string, ObjectModelDefinition>>;
  /** A stock asset id. */
  readonly previewAsset?: string;
  /** An object that has the default shape of its components. */
  readonly previewObject?: ObjectDefinition;
  /** The model and clothes of an NPC's role. */
  readonly previewLook?: RoleLook;
  /** The body of an NPC that isn't humanoid. */
  readonly previewBody?: BodyDefinition;
}

/** A tile of a content browser: a spawn entry, or an entry of the Studio's asset library. */
export interface BrowserEntry extends Partial<SpawnSource>, SpawnPreview {
  /** Also the key of its cached thumbnail. */
  readonly id: string;
  readonly label: string;
  readonly category?: string;
  readonly kind?: SpawnKind | 'asset' | 'primitive';
  /** The id of the definition in its own table. */
  readonly content?: string;
  /** Metres: width, height and depth of an object. */
  readonly size?: Vector3Tuple;
  /** 0xRRGGBB. */
  readonly color?: number;
  /** The character model that an NPC always uses. */
  readonly modelId?: string;
}

/** The arguments of an entry's factory. The catalogue knows no world, so they are opaque here. */
interface SpawnRequest {
  readonly world: object;
  readonly mode: object;
  readonly participant: object;
  readonly position: Vector3Like;
  readonly options: object;
}

/** Something that a sandbox mode can spawn. It describes content and belongs to no world. */
export interface SpawnEntry extends BrowserEntry {
  readonly kind: SpawnKind;
  readonly content: string;
  readonly category: string;
  readonly source: string;
  readonly sourceLabel: string;
  /** Metres of horizontal clearance that placement needs. */
  readonly radius: number;
  /** Metres. */
  readonly height: number;
  /** Tooltip text. */
  readonly description?: string;
  /** Set for a role that another mode defines. */
  readonly modeRole?: { readonly mode: string; readonly role: string };
  /** Replaces the kind's own spawning. For engine code only; never passed to packages. */
  create?(request: SpawnRequest): unknown;
}

/** An entry before the catalogue applies its defaults. */
export type NewSpawnEntry = Pick<SpawnEntry, 'id' | 'label' | 'kind' | 'content'> & Partial<SpawnEntry>;

/** Metres: the placement footprint of a human NPC. */
export const HUMAN_FOOTPRINT = Object.freeze({ radius: 0.5, height: 1.95 });
