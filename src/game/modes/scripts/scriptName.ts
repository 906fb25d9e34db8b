const NAME = /^[a-z][\w.:-]{0,63}$/i;

/** What groups, values, timers and events of scripts may be called. */
export const isScriptName = (value: unknown): value is string =>
  typeof value === 'string' && NAME.test(value);
