import type { ControlProps } from './controlProps.ts';

export interface Option<Value extends string> {
  readonly value: Value;
  readonly label: string;
}

export interface SelectProps<Value extends string> extends ControlProps<Value> {
  readonly options: readonly Option<Value>[];
}

export function Select<Value extends string>({ options, onChange, ...attributes }: SelectProps<Value>) {
  return (
    <select {...attributes} onChange={(event) => onChange(event.currentTarget.value as Value)}>
      {options.map(({ value, label }) => (
        <option key={value} value={value}>
          {label}
        </option>
      ))}
    </select>
  );
}
