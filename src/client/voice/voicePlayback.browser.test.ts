import { expect, test } from 'vitest';
import { openSourcePage } from '#testing/browser/sourcePage.ts';

test("a speaker's frames join without clicks", async () => {
  const { page, close } = await openSourcePage();
  const steepest = await page.evaluate(`import('/src/client/voice/voicePlayback.ts').then(async (module) => {
    const context = new OfflineAudioContext(1, 48_000, 48_000);
    Object.defineProperties(context, { state: { value: 'running' }, currentTime: { value: 0.5 } });
    const playback = new module.VoicePlayback(context);
    // A tone that is silent at its start and end, and at no join.
    const tone = Float32Array.from({ length: 7 * 320 }, (_, n) => Math.sin((2 * Math.PI * 36 * n) / (7 * 320)));
    for (let n = 0; n < tone.length; n += 320) {
      const frame = { id: 1, radio: true, gain: 1, position: [0, 0, 0], samples: tone.slice(n, n + 320) };
      playback.play(frame, undefined);
    }
    const heard = (await context.startRendering()).getChannelData(0);
    return heard.reduce((most, sample, n) => Math.max(most, Math.abs(sample - (heard[n - 1] ?? 0))), 0);
  })`);
  await close();
  // Between two samples, the tone changes by at most 0.034.
  expect(steepest).toBeGreaterThan(0.03);
  expect(steepest).toBeLessThan(0.05);
});
