import type { ControlProps } from './controlProps.ts';

export interface SliderProps extends ControlProps<number> {
  readonly min: number;
  readonly max: number;
  readonly step: number;
  /** The value as it is read out, with its unit. */
  readonly 'aria-valuetext'?: string;
}

/** Calls `onChange` continuously while it is dragged. */
export function Slider({ onChange, ...attributes }: SliderProps) {
  const { value, min, max } = attributes;
  return (
    <input
      type="range"
      {...attributes}
      style={{ '--fill': `${(100 * (value - min)) / (max - min)}%` }}
      onInput={(event) => onChange(event.currentTarget.valueAsNumber)}
    />
  );
}
