import { type NpcEntry, newNpc } from '#content/projects/npcs/npcProject.ts';
import { fieldsOf } from '#core/plainData.ts';

const isText = (value: unknown): value is string => typeof value === 'string';
const textsOf = (value: unknown): string[] => (Array.isArray(value) ? value.filter(isText) : []);
const nameTable = (value: unknown) =>
  Object.fromEntries(Object.entries(fieldsOf(value)).filter(([, name]) => isText(name)));

/**
 * A draft's entry may hold anything. This gives each field the type that the page's controls need: a value of another
 * type becomes a new NPC's. Values that are merely invalid stay, for the export check to report.
 */
export function editableEntry(draft: NpcEntry, index: number): NpcEntry {
  const entry = { ...draft, model: draft.model || null };
  for (const [key, fallback] of Object.entries(newNpc({ id: `character-${index + 1}` }))) {
    const isScalar = typeof fallback !== 'object';
    if (isScalar && typeof fieldsOf(draft)[key] !== typeof fallback)
      Object.assign(entry, { [key]: fallback });
  }
  const { model, importReport } = entry;
  return Object.assign(entry, {
    animations: nameTable(draft.animations),
    bones: nameTable(draft.bones),
    equipment: textsOf(draft.equipment),
    fit: draft.fit ?? null,
    ...(model && !isText(model.name) && { model: { ...model, name: 'model.glb' } }),
    ...(importReport && {
      importReport: { ...fieldsOf(importReport), warnings: textsOf(importReport.warnings) },
    }),
  });
}
