/*
 * Tests which screen requests reach clients, by recording the world's "screen" events in `asked`.
 * Ann is the local player, and a guest stands in for anyone else.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Participant } from '#game/world/participant.ts';
import { ServiceRound } from '../testing/serviceRound.ts';
import type { ScreenServices } from './screens.ts';

let round: ServiceRound;
let screens: ScreenServices;
let ann: Participant;
let asked: unknown[];

beforeEach(() => {
  round = new ServiceRound();
  screens = round.game.screens;
  ann = round.world.join({ name: 'Ann', local: true });
  asked = [];
  round.world.events.on('screen', ({ participant, screen, args }) => {
    asked.push([participant.name, screen, args]);
  });
});

test('asks clients to open, close and reset screens', () => {
  const guest = round.world.join({ name: 'Guest' });
  const clearInput = vi.fn();
  // A stub on the guest's controller shows that a reset releases held input as well as sending the
  // request.
  Object.assign(guest.controller!, { clearInput });
  screens.open(ann, 'mymode.shop', { money: 300 });
  screens.close(ann, 'mymode.shop');
  screens.reset(guest);
  // Without a controller there is no input to release, but the reset must still be sent.
  ann.controller = undefined;
  screens.reset(ann);
  expect(asked).toEqual([
    ['Ann', 'mymode.shop', { money: 300 }],
    ['Ann', 'mymode.shop', { action: 'close' }],
    ['Guest', 'engine.reset', {}],
    ['Ann', 'engine.reset', {}],
  ]);
  expect(clearInput).toHaveBeenCalledOnce();
  expect([screens.isViewer(ann), screens.isViewer(guest)]).toEqual([true, false]);
});

// Covers empty segments, a leading digit, a space, an empty id and 97 characters, one over the
// limit.
test.each(['shop.', '.shop', '1shop', 'my..shop', 'my shop', '', 'x'.repeat(97)])(
  '"%s" is no screen',
  (id) => {
    expect(() => screens.open(ann, id)).toThrow('Invalid screen ID');
  },
);

test('sends nothing for invalid arguments', () => {
  expect(() => screens.open(ann, 'shop', { action: 'close' })).toThrow('"action" is reserved');
  round.world.leave(ann);
  expect(() => screens.open(ann, 'shop')).toThrow('Unknown participant');
  // Starting another round ends the services held in `screens`, so even a plain query throws.
  round.again();
  expect(() => screens.isViewer(ann)).toThrow('inactive round');
  // Each refusal came before the event was sent.
  expect(asked).toEqual([]);
});
