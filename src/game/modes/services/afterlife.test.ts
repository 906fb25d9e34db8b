import { beforeEach, describe, expect, it, vi } from 'vitest';
import { V } from '#core/vector.ts';
import { Participant } from '../../world/participant.ts';
import { ServiceRound } from './testing/serviceRound.ts';

let round: ServiceRound;
let ann: Participant;

beforeEach(() => {
  round = new ServiceRound();
  ann = round.world.join({ name: 'Ann' });
});

const INACTIVE = 'Mode API belongs to an inactive round';
const STRANGER = 'Participant does not belong to this round';

describe('the inventory services', () => {
  it('move things for a participant, once however often they are asked', () => {
    const { inventory } = round.game;
    const { inv } = ann.character!;
    inv.addNew('glock');
    // Both calls carry the same `operationId`, so the second answers ok as well but leaves one
    // pickup in the world, not two.
    const request = { operationId: 'drop-1', action: 'drop', itemUid: inv.all()[0]!.uid } as const;
    const results = [inventory.execute(ann, request), inventory.execute(ann, request)];
    expect(results.map(({ ok }) => ok)).toEqual([true, true]);
    expect(round.world.pickups.list.length).toBe(1);
    expect(inventory.inspect(ann)).toMatchObject({ ok: true, nearby: [expect.anything()] });
    expect([inventory.close(ann), inventory.version]).toEqual([{ ok: true }, 1]);
  });

  it('serve the participants of a running round', () => {
    const { inventory } = round.game;
    const request = { operationId: 'drop-2', action: 'drop', itemUid: 1 } as const;
    // `inspect` and `close` are called detached from `inventory`, so they must work without
    // `this`.
    const ask = [inventory.inspect, inventory.close, (who: Participant) => inventory.execute(who, request)];
    for (const one of ask) expect(() => one(new Participant(99))).toThrow(STRANGER);
    round.again();
    for (const one of ask) expect(() => one(ann)).toThrow(INACTIVE);
  });
});

describe('the death services', () => {
  // Shared by the tests of this group, so recorded calls and return values last until they are
  // cleared. `forActor` answers undefined until it is given a value.
  const corpses = {
    configure: vi.fn((settings: object) => ({ continueDelay: 1, ...settings })),
    inspect: vi.fn(() => ({ id: 'corpse-1-1' })),
    continue: vi.fn(() => ({ ok: false, reason: 'Please wait' })),
    canRespawn: vi.fn(() => false),
    forActor: vi.fn(),
  };

  it('speak for whoever keeps the dead', () => {
    Object.assign(round.world, { corpses });
    const { death } = round.game;
    const { character } = ann;
    expect(death.configure({ maxBags: 3 })).toEqual({ continueDelay: 1, maxBags: 3 });
    expect([death.state(ann), death.canRespawn(ann)]).toEqual([{ id: 'corpse-1-1' }, false]);
    expect(death.continue(ann, 'corpse-0-1')).toEqual({ ok: false, reason: 'Please wait' });
    expect(death.corpse(character!)).toBeUndefined();
    const times = { bodyExpiresAt: 60, lootExpiresAt: 300 };
    const corpse = { id: 'corpse-1-1', phase: 'body', lootable: true, ...times };
    // `actor` and `inv` must not reach the caller, and the vector must come out as a plain array;
    // `toEqual` fails if either extra field is passed on.
    corpses.forActor.mockReturnValue({ ...corpse, position: new V(1, 2, 3), actor: character, inv: {} });
    expect(death.corpse(character!)).toEqual({ ...corpse, position: [1, 2, 3] });
    // Forgets the successful `state` call above, so that the last expectation proves both refusals
    // came before the corpse system was asked.
    corpses.inspect.mockClear();
    expect(() => death.state(new Participant(99))).toThrow(STRANGER);
    round.again();
    expect(() => death.state(ann)).toThrow(INACTIVE);
    expect(() => death.configure({})).toThrow(INACTIVE);
    expect(corpses.inspect).not.toHaveBeenCalled();
  });

  it('let everybody go on where nobody does', () => {
    const { death } = round.game;
    expect([death.state(ann), death.canRespawn(ann), death.corpse(ann.character!)]).toEqual([
      ...[undefined, true, undefined],
    ]);
    expect(death.continue(ann, 'corpse-1-1')).toEqual({ ok: false, reason: 'Death is no longer current' });
    // `configure` has no harmless answer to fall back on, so it throws where the others return a
    // default.
    expect(() => death.configure({ maxBags: 3 })).toThrow('Nothing is left of the dead in this world');
  });
});
