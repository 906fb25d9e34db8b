import type { NpcEntry } from '#content/projects/npcs/npcProject.ts';
import { editModel } from '../editing/refresh.ts';
import type { NpcWorkshop } from '../npcWorkshop.ts';

export interface PanelProps {
  readonly workshop: NpcWorkshop;
}

/**
 * A control's change handler that edits the selected NPC as one undo step. With `reload`, the model is inspected and
 * fitted again.
 */
export const edits =
  <Value>(workshop: NpcWorkshop, edit: (entry: NpcEntry, value: Value) => unknown, { reload = false } = {}) =>
  (value: Value): void => {
    const change = (entry: NpcEntry) => edit(entry, value);
    void workshop.page.report(() => (reload ? editModel(workshop, change) : workshop.change(change)));
  };

/** The props of a control that shows and edits one field of the selected NPC. */
export const entryField = <Key extends 'label' | 'health' | 'speed' | 'behavior' | 'yaw' | 'pitch' | 'roll'>(
  workshop: NpcWorkshop,
  key: Key,
  options?: { reload: boolean },
) => ({
  id: `npc-${key}`,
  value: (workshop.current[key] ?? 0) as NonNullable<NpcEntry[Key]>,
  onChange: edits<NpcEntry[Key]>(workshop, (entry, value) => (entry[key] = value), options),
});
