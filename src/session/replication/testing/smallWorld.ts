// A minimal world for replication tests.
import { Guard } from '#core/guard.ts';
import type { PlainValue } from '#core/plainData.ts';
import { ReplicationState } from '../replicationState.ts';

export interface Thing {
  team?: string;
  removed?: boolean;
  at: [number, number, number];
  seen: PlainValue;
  secret: PlainValue;
}

export const thing = (values: Partial<Thing> = {}): Thing => ({
  at: [0, 0, 0],
  seen: 0,
  secret: 0,
  ...values,
});

export class SmallWorld {
  tick = 0;
  time = 0;
  disposed = false;
  readonly problems: string[] = [];
  readonly guard = new Guard((message) => this.problems.push(message));
  things: Thing[] = [];
  readonly reads = { seen: 0, secret: 0 };
  readonly replication = new ReplicationState<SmallWorld, Thing>(this);

  constructor() {
    this.replication.define<Thing>('thing', {
      owner: (one) => one,
      fields: {
        transform: { visibility: 'public', read: ({ at }) => ({ position: at }) },
        seen: { visibility: 'public', read: (one) => this.#read(one, 'seen') },
        secret: { visibility: 'owner', read: (one) => this.#read(one, 'secret') },
      },
    });
    this.replication.source('thing', () => this.things);
  }

  hasCharacter(one: object | undefined): boolean {
    return this.things.includes(one as Thing);
  }

  add(values: Partial<Thing> = {}): Thing {
    const added = thing(values);
    this.things = [...this.things, added];
    return added;
  }

  step(): void {
    this.tick++;
    this.time += 0.05;
    this.replication.reconcile();
  }

  #read(one: Thing, name: 'seen' | 'secret'): PlainValue {
    this.reads[name]++;
    return one[name];
  }
}
