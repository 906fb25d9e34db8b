/** The fields of a class that are numbers. */
export type NumberField<Owner> = {
  [Field in keyof Owner]-?: Owner[Field] extends number ? Field : never;
}[keyof Owner];

/**
 * Makes number fields that start at whole numbers ready for fractions. V8 keeps such a field as an integer until it first
 * gets a fraction. That changes the hidden class of all instances, and discards the optimized code of every function that
 * uses them: a stutter in the middle of the game. Call it at the end of the constructor.
 */
export function holdFractions<Owner extends object>(
  owner: Owner,
  fields: readonly NumberField<Owner>[],
): void {
  const values = owner as Record<NumberField<Owner>, number>;
  for (const field of fields) {
    const value = values[field];
    values[field] = 0.5;
    values[field] = value;
  }
}
