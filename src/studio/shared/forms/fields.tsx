// Labelled form controls. Text and numbers commit on Enter and blur, so a redraw never interrupts typing.
import { Checkbox } from '#client/ui/checkbox.tsx';
import type { ControlProps } from '#client/ui/controlProps.ts';
import { Field } from '#client/ui/field.tsx';
import { type Option, Select, type SelectProps } from '#client/ui/select.tsx';
import { Slider, type SliderProps } from '#client/ui/slider.tsx';
import { NumberInput, TextInput, type TextInputProps } from '#client/ui/textInput.tsx';
import { perAxis, type Vector3Tuple } from '#core/vector.ts';

interface Labelled {
  readonly label: string;
}

/** They bound the arrow keys only: what is typed reaches the project, whose validator judges it. */
interface Stepper {
  readonly min?: number;
  readonly max?: number;
  readonly step?: number;
}

export const TextField = ({ label, ...input }: Labelled & TextInputProps) => (
  <Field label={label}>
    <TextInput {...input} />
  </Field>
);

/** An empty field commits 0. */
export const NumberField = ({
  label,
  unit,
  ...input
}: Labelled & Stepper & ControlProps<number> & { readonly unit?: string }) => (
  <Field label={label} unit={unit}>
    <NumberInput {...input} fallback={0} unclamped />
  </Field>
);

/** With `stacked`, for long options, the label stands above the control. */
export const SelectField = <Value extends string>({
  label,
  stacked,
  ...select
}: Labelled & SelectProps<Value> & { readonly stacked?: boolean }) =>
  stacked ? (
    // biome-ignore lint/a11y/noLabelWithoutControl: `Select` is the control.
    <label class="field stacked">
      <span>{label}</span>
      <Select {...select} />
    </label>
  ) : (
    <Field label={label}>
      <Select {...select} />
    </Field>
  );

export const SliderField = ({
  label,
  unit,
  ...slider
}: Labelled & SliderProps & { readonly unit?: string }) => (
  <Field label={label} unit={unit}>
    <Slider {...slider} />
  </Field>
);

export const CheckField = ({ label, title, ...box }: Labelled & ControlProps<boolean>) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: `Checkbox` is the control.
  <label class="check-field" title={title}>
    <Checkbox {...box} />
    {label}
  </label>
);

interface VectorFieldProps extends Labelled, Stepper {
  /** The fields' ids are this followed by x, y and z: "size-" or "model-r". */
  readonly idPrefix: string;
  readonly value: Vector3Tuple;
  readonly onChange: (value: Vector3Tuple) => void;
  readonly disabled?: boolean;
  /** Begins each field's accessible name and tooltip. Default: the label. */
  readonly name?: string;
  /** Ends each field's tooltip. */
  readonly unit?: string;
  /** Replaces the tooltips: why the fields are disabled. */
  readonly title?: string;
  readonly id?: string;
  readonly hidden?: boolean;
}

/** Digits after the point that a vector field shows. */
const VECTOR_DECIMALS = 4;

/** One label over three number fields. */
export function VectorField(props: VectorFieldProps) {
  const {
    label,
    idPrefix,
    value,
    onChange,
    disabled,
    name = label,
    unit,
    title,
    id,
    hidden,
    ...stepper
  } = props;
  return (
    <fieldset id={id} class="vector-field" hidden={hidden} disabled={disabled}>
      <legend>{label}</legend>
      <div>
        {(['x', 'y', 'z'] as const).map((axis, index) => (
          <NumberInput
            key={axis}
            id={idPrefix + axis}
            aria-label={`${name} ${axis.toUpperCase()}`}
            title={title ?? `${name} ${axis.toUpperCase()}${unit ? ` (${unit})` : ''}`}
            {...stepper}
            value={Number((value[index] ?? 0).toFixed(VECTOR_DECIMALS))}
            onChange={(typed) => onChange(perAxis((other) => (other === index ? typed : value[other])))}
            fallback={0}
            unclamped
          />
        ))}
      </div>
    </fieldset>
  );
}

const DEGREES = 180 / Math.PI;

type AnglesFieldProps = Omit<VectorFieldProps, 'label' | 'value'> & { readonly radians: Vector3Tuple };

/** Shows and takes degrees. */
export const AnglesField = ({ radians, onChange, ...field }: AnglesFieldProps) => (
  <VectorField
    step={1}
    {...field}
    label="Rotation X / Y / Z (degrees)"
    unit="degrees"
    value={perAxis((axis) => radians[axis] * DEGREES)}
    onChange={(degrees) => onChange(perAxis((axis) => degrees[axis] / DEGREES))}
  />
);

interface ListFieldProps extends Labelled, ControlProps<readonly string[]> {
  readonly options: readonly Option<string>[];
  readonly rows: number;
  /** Default: true. */
  readonly multiple?: boolean;
}

/** A list box with several visible rows. */
export function ListField({
  label,
  options,
  rows,
  value,
  onChange,
  multiple = true,
  ...select
}: ListFieldProps) {
  return (
    <label class="field stacked">
      <span>{label}</span>
      <select
        {...select}
        multiple={multiple}
        size={rows}
        onChange={(event) => onChange([...event.currentTarget.selectedOptions].map((option) => option.value))}
      >
        {options.map((option) => (
          <option key={option.value} value={option.value} selected={value.includes(option.value)}>
            {option.label}
          </option>
        ))}
      </select>
    </label>
  );
}

interface CodeFieldProps extends Labelled, ControlProps<string> {
  readonly rows: number;
  /** Called when the user goes on to something else on the page. */
  readonly onCommit?: () => void;
}

/** A monospaced text area, for JSON. It calls `onChange` on every key. */
export const CodeField = ({ label, onChange, onCommit, ...area }: CodeFieldProps) => (
  <label class="field stacked">
    <span>{label}</span>
    <textarea
      class="code"
      spellcheck={false}
      {...area}
      onInput={(event) => onChange(event.currentTarget.value)}
      onBlur={({ currentTarget }) => {
        // It keeps the focus when the window loses it.
        if (document.activeElement !== currentTarget) onCommit?.();
      }}
    />
  </label>
);
