import { numberOf } from '#studio/shared/project/draftValues.ts';
import type { NumberKey, VehicleDraft } from '../editing/vehicleDraft.ts';
import type { VehicleWorkshop } from '../vehicleWorkshop.ts';

export interface PanelProps {
  readonly workshop: VehicleWorkshop;
}

/**
 * A control's change handler that edits the current vehicle as one undo step. Also while an operation runs, whose start
 * takes the focus from a field and so commits it.
 */
export const edits =
  <Value>(workshop: VehicleWorkshop, edit: (draft: VehicleDraft, value: Value) => unknown) =>
  (value: Value): void =>
    void workshop.page.report(() => workshop.change((draft) => edit(draft, value)));

/** A control's change handler that changes only what is selected or shown. */
export const selects =
  <Value>(workshop: VehicleWorkshop, select: (value: Value) => unknown) =>
  (value: Value): void =>
    void workshop.page.report(() => {
      select(value);
      workshop.update();
    });

/** The value and the change handler of one of the definition's numbers. */
export const numberProps = (workshop: VehicleWorkshop, key: NumberKey, fallback: number) => ({
  value: numberOf(workshop.draft[key], fallback),
  onChange: edits(workshop, (draft, value: number) => Object.assign(draft, { [key]: value })),
});

/** The ids and the step of a vector field. */
export const vectorProps = (base: string) => ({ idPrefix: `${base}-`, step: 0.05 });

/** Options for a list whose rows are chosen by index. */
export const indexOptions = (labels: readonly string[]) =>
  labels.map((label, index) => ({ value: String(index), label }));

export const plainOptions = (values: Iterable<string>) =>
  Array.from(values, (value) => ({ value, label: value }));
