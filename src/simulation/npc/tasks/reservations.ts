import { assert, isWithin } from '#core/checks.ts';
import { type TargetScope, type TargetWorld, targetsFor } from './targetScope.ts';

const MAX_LEASE_SECONDS = 60;
const MAX_CAPACITY = 64;

interface Owner {
  readonly alive: boolean;
  readonly removed?: boolean;
}

/** An identity token: only this very object releases the reservation. */
export interface Lease {
  readonly target: object;
  readonly owner: Owner;
  /** World time in seconds. */
  until: number;
}

/** Short, renewable claims of NPCs on a target, such as a medic's on a patient. */
export class Reservations {
  readonly #leases = new WeakMap<object, Lease[]>();

  /** Takes or renews a lease. Returns undefined if the target is at its capacity. */
  acquire(target: object, owner: Owner, now: number, seconds = 1, capacity = 1): Lease | undefined {
    const isDuration = isWithin(seconds, 0, MAX_LEASE_SECONDS) && seconds > 0;
    const isCapacity = Number.isInteger(capacity) && isWithin(capacity, 1, MAX_CAPACITY);
    assert(isDuration && isCapacity, 'Invalid reservation limits');
    const leases = (this.#leases.get(target) ?? []).filter(
      (lease) => lease.until > now && lease.owner.alive && !lease.owner.removed,
    );
    let lease = leases.find((held) => held.owner === owner);
    if (!lease) {
      if (leases.length >= capacity) return undefined;
      lease = { target, owner, until: now };
      leases.push(lease);
    }
    lease.until = now + seconds;
    this.#leases.set(target, leases);
    return lease;
  }

  release(lease: Lease | undefined): void {
    if (!lease) return;
    const others = this.#leases.get(lease.target)?.filter((other) => other !== lease) ?? [];
    if (others.length > 0) this.#leases.set(lease.target, others);
    else this.#leases.delete(lease.target);
  }
}

/** Keyed by the target scope, which also lasts for one round. */
const tables = new WeakMap<TargetScope, Reservations>();

/** The reservation table of the world's current round. */
export function reservationsFor(world: TargetWorld): Reservations {
  const scope = targetsFor(world);
  const table = tables.get(scope) ?? new Reservations();
  tables.set(scope, table);
  return table;
}
