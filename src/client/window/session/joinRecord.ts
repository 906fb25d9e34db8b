// What a join needs after the window has loaded anew, in session storage. The password is never part of it.
import { fieldsOf } from '#core/plainData.ts';

const JOIN_RECORD_KEY = 'zembrick.join.v1';

interface JoinRecord {
  readonly address: string;
  readonly name: string;
  readonly mode?: string | undefined;
  /** The keys of the packages that the server has, if it lacks some of the player's. The window then loads no others. */
  readonly packages?: readonly unknown[] | undefined;
}

export function reloadForJoin(map: string, record: JoinRecord): void {
  try {
    sessionStorage.setItem(JOIN_RECORD_KEY, JSON.stringify(record));
  } catch {
    // The player then joins again by hand.
  }
  location.search = String(new URLSearchParams({ map, join: '1' }));
}

/** Empty if there is none. */
export function joinRecord(): Record<string, unknown> {
  try {
    return fieldsOf(JSON.parse(sessionStorage.getItem(JOIN_RECORD_KEY) ?? ''));
  } catch {
    return {};
  }
}

export function takeJoinRecord(): Record<string, unknown> {
  const record = joinRecord();
  sessionStorage.removeItem(JOIN_RECORD_KEY);
  return record;
}

/** The packages to which a carried join limits this load of the window, if it does. */
export function carriedPackages(): readonly unknown[] | undefined {
  const { packages } = new URLSearchParams(location.search).has('join') ? joinRecord() : {};
  return Array.isArray(packages) ? packages : undefined;
}
