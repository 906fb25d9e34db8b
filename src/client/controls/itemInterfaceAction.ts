import { isRecord } from '#core/plainData.ts';

const isAction = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z][\w.-]{0,79}$/i.test(value);

/** Resolves an interface action through the held item's overrides; some items open their own menu. */
export function itemInterfaceAction(item: { readonly def?: object } | undefined, action: string): string {
  const { interfaceActions }: { interfaceActions?: unknown } = item?.def ?? {};
  if (!isRecord(interfaceActions) || !Object.hasOwn(interfaceActions, action)) return action;
  const own = interfaceActions[action];
  return isAction(own) ? own : action;
}
