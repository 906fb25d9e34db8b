/*
 * Tests DeathPresentation against a fake world, host and audio graph, without a page. The set-up
 * runs one update, so a test starts with a death already on display, then changes the host's death
 * or the world state and reads what the presentation makes of it. Replies are sent by hand, so a
 * test decides when a request settles.
 */
import { expect, test, vi } from 'vitest';
import { type ContinueReply, type Death, DeathPresentation, type DeathWorld } from './deathPresentation.ts';
import type { AudioOutput } from './deathTone.ts';

function setUp(deathPresentation?: object) {
  const world = { state: 'play' as DeathWorld['state'], modeClass: { deathPresentation } };
  const host = {
    death: { id: 'a', ready: true, continued: false } as Death,
    // Does nothing until a request is sent, which replaces it with the resolver of that request's
    // promise.
    reply(_: ContinueReply) {},
    tones: 0,
  };
  const node = () => ({
    connect: (next: unknown) => next,
    frequency: {},
    gain: { setValueAtTime() {}, linearRampToValueAtTime() {}, setTargetAtTime() {} },
    // Starting adds one and stopping takes one away, so the count is the number of tones sounding
    // now.
    start: () => host.tones++,
    stop: () => host.tones--,
  });
  const audio = { ctx: { state: 'running', createOscillator: node, createGain: node }, master: {} };
  const sendContinue = vi.fn(
    () =>
      new Promise<ContinueReply>((resolve) => {
        host.reply = resolve;
      }),
  );
  const view = new DeathPresentation(world, {
    audio: audio as unknown as AudioOutput,
    state: () => host.death,
    sendContinue,
  });
  view.update();
  return { view, world, host, sendContinue };
}

// 2 and -1 are clamped to the ends of the range 0 to 0.8; undefined and NaN aren't finite, so they
// give the default.
test.each([
  [2, 0.8],
  [-1, 0],
  [undefined, 0.22],
  [Number.NaN, 0.22],
])('an overlay opacity of %s gives %s', (overlayOpacity, expected) => {
  expect(setUp({ overlayOpacity }).view.opacity).toBe(expected);
});

test('continuing waits until the death is ready, sends once, and shows a refusal', async () => {
  const { view, host, sendContinue } = setUp();
  host.death = { ...host.death, ready: false };
  expect([await view.continue(), view.text]).toEqual([false, 'You died. Please wait.']);
  host.death = { ...host.death, ready: true };
  // The first call has sent its request and set the pending flag before the second one starts, so
  // the second returns false without sending.
  const results = Promise.all([view.continue(), view.continue()]);
  host.reply({ ok: false });
  expect(await results).toEqual([false, false]);
  expect([sendContinue.mock.calls.length, view.text]).toEqual([1, 'Cannot continue yet']);
});

test('a reply to an earlier death changes nothing', async () => {
  const { view, host } = setUp();
  const result = view.continue();
  host.death = { ...host.death, id: 'b' };
  // The new id starts a new generation, so the reply to 'a' is dropped and its reason never
  // reaches the text.
  view.update();
  host.reply({ ok: false, reason: 'Too late' });
  expect([await result, view.text]).toEqual([false, 'Click or tap to continue']);
});

test('the tone sounds only during play, and the overlay hides outside a round', () => {
  const { view, world, host } = setUp();
  const seen = (['play', 'paused', 'play', 'over', 'menu'] as const).map((state) => {
    world.state = state;
    view.update();
    return [host.tones, view.current !== undefined];
  });
  expect(seen).toEqual([
    [1, true],
    [0, true],
    [1, true],
    [0, false],
    [0, false],
  ]);
  expect(setUp({ sound: false }).host.tones).toBe(0);
});
