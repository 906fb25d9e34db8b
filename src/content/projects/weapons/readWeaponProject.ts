// The two readers of a weapon project: a lenient one to open and save unfinished work, a strict one to test and export.
import { isListOf } from '#content/definitions/vehicles/fieldChecks.ts';
import {
  ammoDefinition,
  MAX_EMITTERS,
  weaponDefinition,
} from '#content/definitions/weapons/weaponDefinition.ts';
import { weaponModelDefinition } from '#content/definitions/weapons/weaponModel.ts';
import type { AmmoDefinition } from '#content/stock/items/itemDefinition.ts';
import { assert } from '#core/checks.ts';
import { cloneData, fieldsOf, isRecord, plainData } from '#core/plainData.ts';
import { inspectEmbeddedModel, MAX_MODEL_LENGTH, type ModelInspector } from '../embeddedModel.ts';
import { type ItemOwner, installedItemOwner } from '../itemOwners.ts';
import { validateProjectMetadata, type WorkshopProject } from '../projectMetadata.ts';
import {
  type AuthoredGun,
  BUILTIN_MODELS,
  modelPlacement,
  WEAPON_FORMAT,
  WEAPON_PROJECT_FORMAT,
  type WeaponEntry,
  type WeaponProject,
} from './weaponProject.ts';

/** What every file has. Fields that are added later need a default, since older files lack them. */
type SavedProject = WorkshopProject & {
  formatVersion: typeof WEAPON_PROJECT_FORMAT;
  weapons: Pick<WeaponEntry, 'id' | 'definition' | 'model'>[];
};

const MAX_WEAPONS = 64;
const MAX_AMMO_TYPES = 64;
const MAX_LABEL_LENGTH = 100;
/** In characters of compact JSON. */
const MAX_DRAFT_LENGTH = 60 * 1024 * 1024;

const isId = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z][a-z0-9-]{0,47}$/.test(value);
const hasThree = (value: unknown): boolean => isListOf(value, 3, 3);

function copyOf(value: unknown): WeaponProject {
  const { format, formatVersion } = fieldsOf(value);
  assert(
    format === WEAPON_FORMAT && formatVersion === WEAPON_PROJECT_FORMAT,
    'Unsupported weapon project format',
  );
  return cloneData(value) as SavedProject;
}

/** Returns a copy of a project that is fit to be edited and saved. Ids, numbers, models and details may be invalid. */
export function readWeaponProjectDraft(value: unknown): WeaponProject {
  plainData(value);
  const project = copyOf(value);
  const { weapons, packageConfigured = true } = project;
  assert(isListOf(weapons, 1, MAX_WEAPONS), 'A weapon draft needs between 1 and 64 items');
  assert(typeof packageConfigured === 'boolean', 'Invalid package configuration state');
  for (const entry of weapons) checkDraftEntry(entry);
  assert(JSON.stringify(project).length <= MAX_DRAFT_LENGTH, 'Weapon draft is too large');
  return project;
}

function checkDraftEntry(entry: unknown): void {
  const { id, definition, model } = fieldsOf(entry);
  const { weapon } = fieldsOf(definition);
  assert(
    typeof id === 'string' && weapon && isRecord(model),
    'A weapon draft needs an item ID, model and weapon settings',
  );
  const { primaryGrip, secondaryGrip, sight, hip, ads, emitters, sockets } = fieldsOf(weapon);
  const { position, rotation } = fieldsOf(primaryGrip);
  assert(
    [position, rotation, hip, ads].every(hasThree) &&
      isListOf(emitters, 1, MAX_EMITTERS) &&
      isRecord(sockets),
    'Weapon draft is missing its hands, barrel exits or held positions',
  );
  const points = [...[secondaryGrip, sight].filter(Boolean), ...emitters, ...Object.values(sockets)];
  assert(
    points.every((point) => hasThree(fieldsOf(point).position)),
    'Weapon draft has a malformed point',
  );
  assert(
    typeof model.data !== 'string' || model.data.length <= MAX_MODEL_LENGTH,
    'Embedded model is too large',
  );
}

export interface WeaponReadOptions {
  /** An editor passes one that caches. */
  readonly inspectModel?: ModelInspector;
  /** Default: the items installed in this process. */
  readonly itemOwner?: ItemOwner;
}

/** Returns a copy with normalised definitions; throws on the first error. */
export function validateWeaponProject(
  value: unknown,
  { inspectModel = inspectEmbeddedModel, itemOwner = installedItemOwner }: WeaponReadOptions = {},
): WeaponProject & Required<Pick<WeaponProject, 'ammo'>> {
  const project = copyOf(value);
  validateProjectMetadata(project);
  const { id, label, version, weapons } = project;
  const isLabel = typeof label === 'string' && label.trim() && label.length <= MAX_LABEL_LENGTH;
  const isVersion = typeof version === 'string' && /^\d+\.\d+\.\d+$/.test(version);
  assert(
    isId(id) && isLabel && isVersion && isListOf(weapons, 1, MAX_WEAPONS),
    'Invalid pack ID, label, version or weapon list',
  );
  const ammo = project.ammo ?? {};
  assert(isRecord(ammo) && Object.keys(ammo).length <= MAX_AMMO_TYPES, 'Invalid project ammunition');
  for (const [ammoId, definition] of Object.entries(ammo)) {
    assert(isId(ammoId), 'Invalid ammunition ID');
    ammo[ammoId] = ammoDefinition(definition) as AmmoDefinition;
  }
  const usedIds = new Set(Object.keys(ammo));
  for (const entry of weapons) {
    assert(isRecord(entry), 'Invalid weapon entry');
    assert(isId(entry.id) && !usedIds.has(entry.id), 'Weapon and ammo IDs must be unique lowercase names');
    usedIds.add(entry.id);
    normalizeEntry(entry, inspectModel);
    const { name, ammo: loaded } = entry.definition;
    // The export replaces an installed version of the pack itself.
    const isInstalled = ![undefined, id].includes(itemOwner(loaded));
    assert(
      Object.hasOwn(ammo, loaded) || isInstalled,
      `${name}: the ammunition "${loaded}" is not installed. Choose another type.`,
    );
  }
  return { ...project, ammo };
}

function normalizeEntry(entry: WeaponEntry, inspectModel: ModelInspector): void {
  entry.definition = weaponDefinition(entry.definition) as AuthoredGun;
  const model = fieldsOf(entry.model);
  weaponModelDefinition({ ...model, apiVersion: 1, url: 'model.glb' });
  assert(entry.definition.weapon, 'Authored weapons need a weapon profile');
  if (model.data) return void inspectModel(model, 'Invalid embedded GLB');
  assert(BUILTIN_MODELS.has(model.builtin as string), 'Choose a built-in model or import a GLB');
  // The game checks a built-in model's placement as part of the gun, within tighter bounds.
  const { definition } = entry;
  weaponDefinition({
    ...definition,
    weapon: { ...definition.weapon, modelTransform: modelPlacement(entry.model) },
  });
}
