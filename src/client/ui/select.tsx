import { recordKeys } from '#core/plainData.ts';
import type { ControlProps } from './controlProps.ts';

export interface Option<Value extends string> {
  readonly value: Value;
  readonly label: string;
  readonly disabled?: boolean;
  readonly title?: string;
}

export interface SelectProps<Value extends string> extends ControlProps<Value> {
  readonly options: readonly Option<Value>[];
}

export function Select<Value extends string>({ options, onChange, ...attributes }: SelectProps<Value>) {
  return (
    <select {...attributes} onChange={(event) => onChange(event.currentTarget.value as Value)}>
      {options.map(({ value, label, disabled, title }) => (
        <option key={value} value={value} disabled={disabled} title={title}>
          {label}
        </option>
      ))}
    </select>
  );
}

interface ValueSelectProps<Value> extends ControlProps<Value> {
  /** Their values must differ as text. */
  readonly options: readonly { readonly value: Value; readonly label: string }[];
}

/** A select whose values keep their type, such as numbers and booleans. */
export function ValueSelect<Value>({ options, value, onChange, ...attributes }: ValueSelectProps<Value>) {
  return (
    <Select
      {...attributes}
      options={options.map((option) => ({ value: String(option.value), label: option.label }))}
      value={String(value)}
      onChange={(text) => {
        const chosen = options.find((option) => String(option.value) === text);
        if (chosen) onChange(chosen.value);
      }}
    />
  );
}

/** Options from their labels by value. */
export const optionsOf = <Value extends string>(labels: Readonly<Record<Value, string>>): Option<Value>[] =>
  recordKeys(labels).map((value) => ({ value, label: labels[value] }));
