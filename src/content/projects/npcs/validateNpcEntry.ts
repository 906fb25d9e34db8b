/*
 * Checks an NPC entry and fills in what its author left out. Plain settings are checked first,
 * then the path splits: an imported model is inspected for its skeleton and clips, while an
 * installed one must be known and keep its own fit, facing and clips. Both paths end in
 * `resolveAnimations`, which merges the clip tables and checks the result. The given entry is not
 * changed; a copy is returned.
 */
import { CHARACTER_MODELS, STOCK_CLIPS } from '#content/characters/characterModels.ts';
import { hasId, isListOf } from '#content/definitions/vehicles/fieldChecks.ts';
import { assert, isWithin } from '#core/checks.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import type { ModelInspector } from '../embeddedModel.ts';
import type { ItemOwner } from '../itemOwners.ts';
import { describeNpcModel, readNpcModel } from './npcModel.ts';
import { NPC_BEHAVIORS, type NpcEntry, requiredActions } from './npcProject.ts';
import { fitsEngineClips, mapSkeleton } from './npcSkeleton.ts';

type Clips = Readonly<Record<string, string>>;

const MAX_REGISTERED_ID_LENGTH = 64;
const MAX_NAME_LENGTH = 256;

const isNameTable = (value: unknown): boolean =>
  isRecord(value) &&
  Object.values(value).every((name) => typeof name === 'string' && name.length <= MAX_NAME_LENGTH);

/** Returns the entry with its bones and animations resolved; throws on the first error. */
export function validateNpcEntry(
  entry: NpcEntry,
  packId: string,
  inspectModel: ModelInspector,
  itemOwner: ItemOwner,
): NpcEntry {
  checkSettings(entry, packId, itemOwner);
  if (entry.model) {
    const { bones, clipNames } = checkModel(entry, inspectModel);
    // An imported model has no default assignments, so each required action must come from the
    // entry or the stock clips.
    return { ...entry, bones, animations: resolveAnimations(entry, {}, clipNames) };
  }
  const { label, modelId, yaw, pitch, roll, fit } = entry;
  assert(hasId(CHARACTER_MODELS, modelId), `${label}: choose an installed model or import a GLB`);
  const installed: Clips = CHARACTER_MODELS[modelId]?.animations ?? {};
  // The clips an installed model lists for its actions are also the only ones, apart from stock
  // clips, that an entry may name.
  const animations = resolveAnimations(entry, installed, Object.values(installed));
  // This looks at the entry's own table, not the merged one, so stock clips do not count as a
  // change. An action left out passes too, since only given assignments are compared.
  const keepsClips = Object.entries(entry.animations).every(([action, clip]) => installed[action] === clip);
  assert(
    !yaw && !pitch && !roll && !fit && keepsClips,
    `${label}: import a model copy before changing its fit, facing or animations`,
  );
  return { ...entry, animations };
}

function checkSettings(entry: NpcEntry, packId: string, itemOwner: ItemOwner): void {
  const {
    id,
    label,
    behavior,
    animationSource,
    health,
    speed,
    yaw = 0,
    pitch = 0,
    roll = 0,
    equipment,
  } = entry;
  // The registered ID adds ".body", 5 characters, to the package ID, a dot and the NPC ID. That
  // leaves 64 - 5 = 59 for the combined part, the number in the message.
  assert(
    typeof id === 'string' &&
      /^[a-z][a-z0-9-]{0,31}$/.test(id) &&
      `${packId}.${id}.body`.length <= MAX_REGISTERED_ID_LENGTH,
    'NPC IDs must be lowercase names; the combined package and NPC ID must fit 59 characters',
  );
  assert(
    typeof label === 'string' && label.trim() && label.length <= 100,
    'Give each NPC a name of 1–100 characters',
  );
  assert(
    NPC_BEHAVIORS.some((known) => known.id === behavior),
    'Choose an available NPC behavior',
  );
  assert(['included', 'engine'].includes(animationSource), 'Choose included or compatible engine animations');
  assert(isWithin(health, 1, 100_000), 'Health must be between 1 and 100,000');
  assert(isWithin(speed, 0.1, 5), 'Movement speed must be between 0.1 and 5');
  // An absent angle counts as 0, but null gets no default and fails, because `Number.isFinite`
  // does not convert its argument.
  assert([yaw, pitch, roll].every(Number.isFinite), 'Model rotations must be finite numbers');
  assert(
    isListOf(equipment, 0, 12) && equipment.every((item) => itemOwner(item) !== undefined),
    'Equipment must refer to installed items (up to 12)',
  );
  assert(isNameTable(entry.animations), 'Animation assignments must be clip names');
  assert(isNameTable(entry.bones), 'Skeleton assignments must be bone names');
}

function checkModel(entry: NpcEntry, inspectModel: ModelInspector) {
  const { label } = entry;
  const { isSkinned, nodeNames, boneNames, clipNames } = describeNpcModel(
    readNpcModel(entry.model, inspectModel),
  );
  assert(isSkinned, `${label}: choose an animated humanoid model with a skeleton`);
  // The entry's own bone assignments go in with the model's bone names, and the mapping that comes
  // back replaces them in the result.
  const { bones, missing } = mapSkeleton(boneNames, entry.bones);
  assert(missing.length === 0, `${label}: missing humanoid bones: ${missing.join(', ')}`);
  // Only `headHeight` may be absent. An entry without a `floorOffset` fails here, so an imported
  // model must have been fitted first.
  const { scale, floorOffset, headHeight = 0 } = fieldsOf(entry.fit);
  assert(
    isWithin(scale, Number.MIN_VALUE, 100_000) && [floorOffset, headHeight].every(Number.isFinite),
    `${label}: preview and fit this model to the player before exporting`,
  );
  assert(
    entry.animationSource !== 'engine' || fitsEngineClips(nodeNames),
    `${label}: this skeleton cannot use engine default animations`,
  );
  return { bones, clipNames };
}

/** The entry's assignments over `defaults`, and the stock clips over both if the entry uses them. */
function resolveAnimations(entry: NpcEntry, defaults: Clips, clipNames: readonly unknown[]): Clips {
  const stock: Clips = entry.animationSource === 'engine' ? STOCK_CLIPS : {};
  const animations = { ...defaults, ...entry.animations, ...stock };
  // Stock clips are not in the model's file, so their names are added here; otherwise the engine
  // source would fail the next check.
  const available = new Set([...clipNames, ...Object.values(stock)]);
  for (const [action, clip] of Object.entries(animations)) {
    // An empty clip name means unassigned and passes here. The loop below refuses it if the
    // behavior requires that action.
    assert(!clip || available.has(clip), `${entry.label}: ${action} refers to missing animation "${clip}"`);
  }
  for (const action of requiredActions(entry)) {
    assert(animations[action], `${entry.label}: assign a ${action} animation`);
  }
  return animations;
}
