const NAME = /^[a-z][\w.:-]{0,63}$/i;

/** Whether the value is a valid name for a script group, value, timer or event. */
export const isScriptName = (value: unknown): value is string =>
  typeof value === 'string' && NAME.test(value);
