import type { NpcEntry } from '#content/projects/npcs/npcProject.ts';
import { BUSY_REASON } from '#studio/shared/page/studioPage.ts';
import { editModel } from '../editing/refresh.ts';
import type { NpcWorkshop } from '../npcWorkshop.ts';

export interface PanelProps {
  readonly workshop: NpcWorkshop;
}

/**
 * The props of a control that makes one undoable edit to the selected NPC. With `reload`, the model is inspected and
 * fitted again.
 */
export function editing<Value>(
  workshop: NpcWorkshop,
  apply: (entry: NpcEntry, value: Value) => unknown,
  { reload = false } = {},
) {
  const { page } = workshop;
  return {
    disabled: page.showsBusy,
    title: page.showsBusy ? BUSY_REASON : undefined,
    onChange(value: Value): void {
      const change = (entry: NpcEntry) => apply(entry, value);
      void page.report(() => (reload ? editModel(workshop, change) : workshop.change(change)));
    },
  };
}

/** The props of a control that shows and edits one field of the selected NPC. */
export const entryField = <Key extends 'label' | 'health' | 'speed' | 'behavior' | 'yaw' | 'pitch' | 'roll'>(
  workshop: NpcWorkshop,
  key: Key,
  options?: { reload: boolean },
) => ({
  id: `npc-${key}`,
  value: (workshop.current[key] ?? 0) as NonNullable<NpcEntry[Key]>,
  ...editing<NpcEntry[Key]>(workshop, (entry, value) => (entry[key] = value), options),
});

/** A change handler for view state, which is no edit. */
export const choosing =
  <Value>({ page }: NpcWorkshop, choose: (value: Value) => unknown) =>
  (value: Value): void =>
    void page.report(() => choose(value));
