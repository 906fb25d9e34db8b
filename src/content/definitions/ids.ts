/** What rules, timers and ports of one object are called. */
export const isIdentifier = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w.-]{1,64}$/.test(value);

/** A model that a package registers in a world. */
export const isModelId = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w.-]{1,128}$/.test(value);

/** A model of an installed asset package: the package's name, a colon and the model's. */
export const isAssetId = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9.-]+:[\w.-]+$/.test(value);
