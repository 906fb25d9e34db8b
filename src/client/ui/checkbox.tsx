import type { ControlProps } from './controlProps.ts';

export const Checkbox = ({ value, onChange, ...attributes }: ControlProps<boolean>) => (
  <input
    type="checkbox"
    {...attributes}
    checked={value}
    onChange={(event) => onChange(event.currentTarget.checked)}
  />
);
