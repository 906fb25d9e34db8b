/** What every control takes: a controlled value, and attributes that are passed on to its element. */
export interface ControlProps<Value> {
  readonly value: Value;
  readonly onChange: (value: Value) => void;
  readonly id?: string;
  readonly name?: string;
  readonly disabled?: boolean;
  /** The tooltip; on a disabled control, the reason. */
  readonly title?: string;
  /** Needed outside a `Field`. */
  readonly 'aria-label'?: string;
}
