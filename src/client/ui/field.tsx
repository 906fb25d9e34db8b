import type { ComponentChildren } from 'preact';

interface FieldProps {
  readonly label: string;
  /** Shown after the control: "m", "rpm". */
  readonly unit?: string;
  /** Why the value was refused. */
  readonly error?: string;
  /** One control. */
  readonly children: ComponentChildren;
}

/** A form row: the label on the left, the control and its unit on the right. */
export function Field({ label, unit, error, children }: FieldProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is passed as the child.
    <label class="field">
      <span>{label}</span>
      <span class="field-control">
        {children}
        {unit && <span class="field-unit">{unit}</span>}
      </span>
      {error && (
        <span class="field-error" role="alert">
          {error}
        </span>
      )}
    </label>
  );
}
