/** The id of a rule, timer or port within one object. */
export const isIdentifier = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w.-]{1,64}$/.test(value);

/** The id of a model that a package registers in a world. */
export const isModelId = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w.-]{1,128}$/.test(value);

/** The id of a model in an installed asset package: "package:model". */
export const isAssetId = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9.-]+:[\w.-]+$/.test(value);
