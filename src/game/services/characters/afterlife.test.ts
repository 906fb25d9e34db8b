import { beforeEach, describe, expect, it } from 'vitest';
import { Participant } from '#game/world/participant.ts';
import { ServiceRound } from '../testing/serviceRound.ts';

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
    const ask = [inventory.inspect, inventory.close, (who: Participant) => inventory.execute(who, request)];
    for (const one of ask) expect(() => one(new Participant(99))).toThrow(STRANGER);
    round.again();
    for (const one of ask) expect(() => one(ann)).toThrow(INACTIVE);
  });
});

describe('the death services', () => {
  it('give a mode the death flow as plain data', () => {
    const { death } = round.game;
    const character = ann.character!;
    expect(death.configure({ maxBags: 3 })).toMatchObject({ continueDelay: 1, maxBags: 3 });
    expect([death.state(ann), death.canRespawn(ann), death.corpse(character)]).toEqual([
      undefined,
      true,
      undefined,
    ]);
    character.die();
    const { id } = death.state(ann)!;
    expect(death.corpse(character)).toEqual({
      id,
      position: character.pos.toArray(),
      phase: 'body',
      lootable: true,
      bodyExpiresAt: 60,
      lootExpiresAt: 300,
    });
    expect([death.continue(ann, id).reason, death.canRespawn(ann)]).toEqual(['Please wait', false]);
    round.world.pass(1.1);
    expect([death.continue(ann, id).ok, death.canRespawn(ann)]).toEqual([true, true]);
  });

  it('serve the participants of a running round', () => {
    const { death } = round.game;
    expect(() => death.state(new Participant(99))).toThrow(STRANGER);
    round.again();
    expect(() => death.state(ann)).toThrow(INACTIVE);
    expect(() => death.configure({})).toThrow(INACTIVE);
  });
});
