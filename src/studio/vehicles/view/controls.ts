import type { NumberKey, VehicleDraft } from '../editing/vehicleDraft.ts';
import { numberOf } from '../editing/vehicleDraft.ts';
import type { VehicleState } from '../vehicleWorkshop.ts';

export interface SectionProps {
  readonly state: VehicleState;
}

/** A control's change handler that edits the current vehicle as one undo step. */
export const edits =
  <Value>(state: VehicleState, edit: (draft: VehicleDraft, value: Value) => unknown) =>
  (value: Value): void =>
    void state.page.safely(() => state.change((draft) => edit(draft, value)));

/** A control's change handler that changes only what is selected or shown. */
export const selects =
  <Value>(state: VehicleState, select: (value: Value) => unknown) =>
  (value: Value): void =>
    void state.page.report(() => {
      select(value);
      state.update();
    });

/** The value and the change handler of one of the definition's numbers. */
export const numberProps = (state: VehicleState, key: NumberKey, fallback: number) => ({
  value: numberOf(state.draft[key], fallback),
  onChange: edits(state, (draft, value: number) => Object.assign(draft, { [key]: value })),
});

/** The ids and the step of a vector field. */
export const vectorProps = (base: string) => ({ idPrefix: `${base}-`, step: 0.05 });

/** Options for a list whose rows are chosen by index. */
export const indexOptions = (labels: readonly string[]) =>
  labels.map((label, index) => ({ value: String(index), label }));

export const plainOptions = (values: Iterable<string>) =>
  Array.from(values, (value) => ({ value, label: value }));
