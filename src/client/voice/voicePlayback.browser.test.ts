/*
 * Plays a tone in separately arriving frames, renders it offline in a real browser, and looks for
 * the steepest step between neighbouring samples, since a click is a sudden jump.
 */
import { expect, test } from 'vitest';
import { openSourcePage } from '#testing/browser/sourcePage.ts';

// Arrival times in milliseconds, for frames of 20 ms. In the last case, the ninth frame would
// start more than 0.2 s ahead and is dropped.
test.each([
  ['on time', [0, 20, 40, 60, 80, 100, 120]],
  ['late, after a pause', [0, 20, 40, 300, 330, 360, 390]],
  ['with jitter', [0, 38, 41, 95, 96, 135, 150]],
  ['all at once, which is too much', [...Array(9).fill(0), 60, 80]],
])('speech that arrives %s is heard without clicks', async (_case, arrivals) => {
  const { page, close } = await openSourcePage();
  // The clock is replaced because an offline context's time stands still until rendering starts.
  const steepest = await page.evaluate(`import('/src/client/voice/voicePlayback.ts').then(async (module) => {
    const context = new OfflineAudioContext(1, 48_000, 48_000);
    let now = 0;
    Object.defineProperties(context, { state: { value: 'running' }, currentTime: { get: () => now } });
    const playback = new module.VoicePlayback(context);
    // A tone that is silent at no join of two frames.
    const tone = (n) => Math.cos((2 * Math.PI * 36 * n) / (7 * 320));
    for (const [frame, milliseconds] of ${JSON.stringify(arrivals)}.entries()) {
      now = 0.1 + milliseconds / 1000;
      const samples = Float32Array.from({ length: 320 }, (_, n) => tone(320 * frame + n));
      playback.play({ id: 1, radio: true, gain: 1, position: [0, 0, 0], samples }, undefined);
    }
    const heard = (await context.startRendering()).getChannelData(0);
    return heard.reduce((most, sample, n) => Math.max(most, Math.abs(sample - (heard[n - 1] ?? 0))), 0);
  })`);
  await close();
  // Between two samples, the tone changes by at most 0.034.
  expect(steepest).toBeGreaterThan(0.03);
  // The lower bound shows that the tone was heard at all. The upper one leaves room for the fades,
  // which add about 1 / 240 = 0.004 per sample.
  expect(steepest).toBeLessThan(0.05);
});
