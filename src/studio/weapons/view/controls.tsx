// What the workshop's panels have in common.
import { ButtonRow } from '#studio/shared/forms/panels.tsx';
import { ActionButton } from '#studio/shared/page/actionButton.tsx';
import { numberOf } from '#studio/shared/project/draftValues.ts';
import { quarterTurn, type TurnTarget } from '../editing/quarterTurn.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';

export interface PanelProps {
  readonly workshop: WeaponWorkshop;
}

/** A field's change handler: a refusal shows in the status line, and the field shows the stored value again. */
export const edits =
  <Value,>(workshop: WeaponWorkshop, edit: (workshop: WeaponWorkshop, value: Value) => unknown) =>
  (value: Value): void =>
    void workshop.page.report(() => edit(workshop, value));

/** For values that dragging and fitting leave with many digits. */
export const shortNumberOf = (value: unknown): number => Number(numberOf(value).toPrecision(6));

/** Action buttons in two columns. */
export const Actions = ({ names }: { readonly names: readonly string[] }) => (
  <ButtonRow columns>
    {names.map((name) => (
      <ActionButton key={name} do={name} />
    ))}
  </ButtonRow>
);

const TURN_TEXTS = {
  model: { caption: 'Turn model 90°', tooltip: 'Rotate model' },
  point: { caption: 'Turn selected point 90°', tooltip: 'Rotate hand, attachment or firing direction' },
};

export const QuarterTurns = ({ workshop, target }: PanelProps & { readonly target: TurnTarget }) => (
  <fieldset id={`${target}-turns`} class="quarter-turns">
    <legend>{TURN_TEXTS[target].caption}</legend>
    {(['x', 'y', 'z'] as const).flatMap((axis) =>
      ([-1, 1] as const).map((sign) => (
        <button
          key={axis + sign}
          type="button"
          data-axis={axis}
          title={`${TURN_TEXTS[target].tooltip} around ${axis.toUpperCase()}`}
          onClick={() => void workshop.page.report(() => quarterTurn(workshop, target, axis, sign))}
        >
          {`${axis.toUpperCase()} ${sign < 0 ? '−' : '+'}90°`}
        </button>
      )),
    )}
  </fieldset>
);
