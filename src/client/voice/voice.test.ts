/*
 * Tests the voice modules without a microphone, speakers or a server. Captured frames are
 * collected in arrays, and playback runs against a stub audio context whose clock the test sets by
 * hand.
 */
import { describe, expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import type { RadioContext } from '#session/voice/radio.ts';
import { Downsampler } from './downsampler.ts';
import { relayUrl } from './relayConnection.ts';
import { Speakers } from './speakers.ts';
import { TalkInput, TRANSMISSION } from './talkInput.ts';
import { stereoPan, VoicePlayback } from './voicePlayback.ts';

describe('capture', () => {
  // Collects each finished frame as 16-bit samples.
  function capture(rate: number) {
    const frames: Int16Array[] = [];
    return { frames, downsampler: new Downsampler(rate, (pcm) => frames.push(new Int16Array(pcm))) };
  }

  it.each([8000, 44_100, 48_000])('keeps the pitch of a tone at %d Hz', (rate) => {
    const { frames, downsampler } = capture(rate);
    // One second of a 440 Hz cosine. The 8 extra samples make sure that the 50th frame is
    // completed despite rounding, and are too few for a 51st.
    downsampler.push(
      Float32Array.from({ length: rate + 8 }, (_, n) => Math.cos((2 * Math.PI * 440 * n) / rate)),
    );
    const samples = frames.flatMap((frame) => [...frame]);
    // Counts the steps from non-negative to negative, of which each period has one.
    const periods = samples.filter((sample, n) => sample < 0 && samples[n - 1]! >= 0).length;
    expect([frames.length, periods]).toEqual([50, 440]);
  });

  it('clips, and discards a half-collected frame', () => {
    const { frames, downsampler } = capture(48_000);
    downsampler.gain = 3;
    // At 48 kHz three inputs make one output, so 500 samples give 166 and leave the frame of 320
    // unfinished.
    downsampler.push(new Float32Array(500).fill(0.9));
    downsampler.reset();
    // Exactly one frame: 960 / 3 = 320. With the gain, -0.9 becomes -2.7 and is clipped to -1.
    // Without the reset, positive samples would show up in it.
    downsampler.push(new Float32Array(960).fill(-0.9));
    expect(frames.map((frame) => [...new Set(frame)])).toEqual([[-32_767]]);
  });
});

describe('talk input', () => {
  const context = (access: RadioContext['access'], tool: string): RadioContext => ({
    access,
    player: { alive: true, seated: false, item: { def: { tool } } },
    voiceState: { enabled: true, radio: true, channels: [{ id: 'a', label: 'A' }] },
  });

  it.each([
    ['equipped', 'radio', 'talk', 'proximity'],
    ['equipped', 'radio', 'fire', 'radio'],
    ['equipped', 'heal', 'fire', 'none'],
    ['carried', 'heal', 'talk', 'radio'],
    ['always', 'heal', 'fire', 'none'],
  ] as const)('with access %s and a %s tool, %s transmits: %s', (access, tool, held, expected) => {
    const controls = { talk: held === 'talk', fire: held === 'fire' };
    expect(new TalkInput().read(controls, false, context(access, tool))).toBe(TRANSMISSION[expected]);
  });

  it('toggles at each press, until it is reset', () => {
    const input = new TalkInput();
    const read = (talk: number) => input.read({ talk: talk === 1, fire: false }, true, {});
    // Each change from 0 to 1 flips the state, while holding and releasing leave it alone: on at
    // the first press, off at the second, on at the third.
    expect([1, 1, 0, 1, 0, 1].map(read)).toEqual([1, 1, 1, 0, 0, 1]);
    input.reset();
    expect(read(0)).toBe(0);
  });
});

describe('playback', () => {
  it('queues frames back to back, at most 0.2 s ahead, and restarts after a silence', () => {
    const starts: number[] = [];
    const gain = { setValueAtTime() {}, linearRampToValueAtTime() {}, cancelScheduledValues() {} };
    // One stub stands in for both gain nodes and sources. Start times are recorded in
    // milliseconds.
    const node = () => ({
      gain,
      connect() {},
      start: (at: number) => starts.push(Math.round(at * 1000)),
    });
    const context = {
      state: 'running',
      sampleRate: 48_000,
      currentTime: 0.001,
      createGain: node,
      createBufferSource: node,
      createBuffer: () => ({ copyToChannel() {} }),
    };
    const playback = new VoicePlayback(context as unknown as AudioContext);
    const play = () =>
      playback.play(
        { id: 1, radio: true, gain: 1, position: [0, 0, 0], samples: new Float32Array() },
        undefined,
      );
    play();
    context.currentTime = 0;
    // The queue ends at 61 ms here. Seven more frames start at 61 to 181 ms; then it ends at 201
    // ms, past the limit of 200, and the other 13 are dropped.
    for (let n = 0; n < 20; n++) play();
    // The queue ran out long ago, so the next frame starts 15 ms after the clock.
    context.currentTime = 5;
    play();
    expect(starts).toEqual([41, 61, 81, 101, 121, 141, 161, 181, 5015]);
  });

  // The second speaker is within a metre, so 0.5 is divided by 1 and not by the distance. In the
  // third row, the turned head puts the speaker at the left: -5 / 5 = -1.
  it.each([
    [5, 0, 0, 1],
    [0.5, 0, 0, 0.5],
    [0, 5, Math.PI / 2, -1],
  ])('pans a speaker at x %d, z %d for yaw %d to %d', (x, z, yaw, pan) => {
    expect(stereoPan([x, 0, z], new V(), yaw)).toBeCloseTo(pan);
  });

  it('lists the first three unmuted speakers while they talk', () => {
    const speakers = new Speakers();
    speakers.setName(2, 'Ann');
    speakers.muted.add(1);
    for (const id of [1, 2, 3, 4, 5]) speakers.markTalking(id, id === 3, 0);
    // Marking a speaker again renews the time but keeps the place in the list. At 300 the others
    // are 300 ms old, over the limit of 250, and only this one remains.
    speakers.markTalking(2, false, 100);
    expect(speakers.talkingLabels(200)).toEqual(['Ann', 'Player · radio', 'Player']);
    expect(speakers.talkingLabels(300)).toEqual(['Ann']);
  });
});

// The path setter escapes a question mark or hash, so the last path adds no query or fragment.
it.each(['/voice', '//evil.test/voice', 'wss://evil.test/', '\\\\evil.test', '/voice?x#y'])(
  'the relay path %s stays on the game server',
  (path) => {
    const { origin, search, hash } = new URL(relayUrl('ws://game.test:27500/?a=1', path));
    expect([origin, search, hash]).toEqual(['ws://game.test:27500', '', '']);
  },
);
