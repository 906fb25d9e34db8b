// Voice chat between real game windows on the real server process.
import { expect, test } from 'vitest';
import { isMouseCaptured } from '../browser/gamePage.ts';
import { type Game, openGame } from '../browser/openGame.ts';
import { RADIO_MODE } from './radioMode.ts';
import { startServerProcess } from './serverProcess.ts';

const TONE_HZ = 1000;
const PATIENT = { interval: 50 };

interface AudioProbe {
  /** The frequency and level of the strongest tone in the window's output. */
  loudest(): { hertz: number; decibels: number };
  requests: number;
  refuses: boolean;
}
declare const probe: AudioProbe;

/** Runs in the page: the microphone hums at 1000 Hz, and whatever reaches the speakers is analysed. */
function installProbe(): void {
  const analysers: AnalyserNode[] = [];
  const { connect } = AudioNode.prototype;
  AudioNode.prototype.connect = function (this: AudioNode, ...args: [AudioNode]) {
    if (args[0] instanceof AudioDestinationNode) {
      const analyser = new AnalyserNode(this.context, { fftSize: 4096, smoothingTimeConstant: 0 });
      analysers.push(analyser);
      Reflect.apply(connect, this, [analyser]);
    }
    return Reflect.apply(connect, this, args);
  } as typeof connect;
  const state: AudioProbe = {
    requests: 0,
    refuses: false,
    loudest() {
      let peak = { hertz: 0, decibels: -200 };
      for (const analyser of analysers) {
        const bins = new Float32Array(analyser.frequencyBinCount);
        analyser.getFloatFrequencyData(bins);
        const decibels = Math.max(...bins);
        const hertz = (bins.indexOf(decibels) * analyser.context.sampleRate) / analyser.fftSize;
        if (decibels > peak.decibels) peak = { hertz, decibels };
      }
      return peak;
    },
  };
  navigator.mediaDevices.getUserMedia = async () => {
    state.requests++;
    if (state.refuses) throw new DOMException('Permission denied', 'NotAllowedError');
    const context = new AudioContext();
    const tone = new OscillatorNode(context, { frequency: 1000 });
    const output = context.createMediaStreamDestination();
    tone.connect(output);
    tone.start();
    return output.stream;
  };
  Object.assign(globalThis, { probe: state });
}

async function join(address: string, name: string): Promise<Game> {
  const game = await openGame({ ...RADIO_MODE, realTime: true, size: [800, 500], beforeLoad: installProbe });
  const { page } = game;
  await page.evaluate((request) => __qv.joinServer(request), { address, name });
  await page.waitForFunction(() => __qv.voice.ready && __qv.voice.state().enabled && __qv.world.player);
  await page.mouse.click(400, 250);
  await page.waitForFunction(isMouseCaptured);
  return game;
}

const expectLine = ({ page }: Game, id: string, text: string) =>
  expect.poll(() => page.textContent(id), PATIENT).toBe(text);
const expectTone = ({ page }: Game, isHeard: boolean) =>
  expect
    .poll(async () => {
      const { hertz, decibels } = await page.evaluate(() => probe.loudest());
      return Math.abs(hertz - TONE_HZ) < 15 && decibels > -30;
    }, PATIENT)
    .toBe(isHeard);

test('a tone that one player sends is the tone that the other hears', async () => {
  const server = await startServerProcess(RADIO_MODE);
  const [ann, bob] = [await join(server.address, 'Ann'), await join(server.address, 'Bob')];

  // A refused microphone is asked for once per press.
  await ann.page.evaluate(() => {
    // The click that entered the game has keyed the radio.
    __qv.voice.releaseMicrophone();
    Object.assign(probe, { refuses: true, requests: 0 });
  });
  await ann.page.keyboard.down('KeyV');
  await expectLine(ann, '#voice-status', 'Permission denied');
  // It would be asked for again in one of the next frames.
  await ann.page.evaluate(async () => {
    for (let frame = 0; frame < 20; frame++) await new Promise(requestAnimationFrame);
  });
  await ann.page.keyboard.up('KeyV');
  expect(await ann.page.evaluate(() => Object.assign(probe, { refuses: false }).requests)).toBe(1);

  await ann.page.keyboard.down('KeyV');
  await expectLine(ann, '#voice-status', 'Talking nearby');
  await expectTone(bob, true);
  await expectLine(bob, '#voice-status', 'Ann');
  await expectTone(ann, false);
  await ann.page.keyboard.up('KeyV');
  await expectTone(bob, false);
  await expectLine(bob, '#voice-status', '');

  await bob.page.mouse.down();
  await expectLine(bob, '#voice-status', 'Transmitting radio · Alpha');
  await expectTone(ann, true);
  await expectLine(ann, '#voice-status', 'Bob · radio');

  await bob.page.mouse.wheel(0, 100);
  await expectLine(bob, '#radio-channel', 'Radio · Bravo · release to talk');
  await expectTone(ann, false);
  await bob.page.mouse.up();
  await expectLine(bob, '#radio-channel', 'Radio · Bravo');
  await ann.page.keyboard.press('BracketRight');
  await expectLine(ann, '#radio-channel', 'Radio · Bravo');
  const character = await ann.page.evaluateHandle(() => __qv.world.player);
  await ann.page.evaluate(() => __qv.world.command('die'));
  await ann.page.waitForFunction(
    (former) => __qv.world.player?.alive && __qv.world.player !== former,
    character,
  );
  // The new character would start on Alpha.
  await bob.page.mouse.down();
  await expectTone(ann, true);

  await ann.page.keyboard.press('F2');
  expect(await ann.page.locator('.communication-panel li').allTextContents()).toEqual([
    expect.stringMatching(/^Ann · \d+ ms$/),
    expect.stringMatching(/^Bob · \d+ ms$/),
  ]);
  await ann.page.getByRole('button', { name: 'Close' }).click();
  await ann.page.keyboard.press('Escape');
  await ann.page.getByRole('tab', { name: 'Settings' }).click();
  const settings = ann.page.locator('.voice-settings');
  expect(await settings.getByRole('checkbox', { name: 'Ann' }).count()).toBe(0);
  for (const name of ['Bob', 'Mute all incoming voice']) {
    await settings.getByRole('checkbox', { name }).check();
    await expectTone(ann, false);
    await settings.getByRole('checkbox', { name }).uncheck();
    await expectTone(ann, true);
  }
  await settings.getByRole('button', { name: 'Stop microphone' }).click();
  expect(await ann.page.evaluate(() => __qv.voice.stream)).toBeUndefined();
  await settings.getByRole('button', { name: /^Enable microphone/ }).click();
  await settings.getByText('Microphone ready. Speak only while transmitting.').waitFor();
  await ann.screenshot('voice-settings');
  await settings.getByRole('checkbox', { name: 'Mute my microphone' }).check();
  await settings.getByRole('button', { name: 'Stop microphone' }).click();
  await settings.getByRole('button', { name: /^Enable microphone/ }).click();
  await settings.getByText('Your microphone is muted.').waitFor();

  const isReleased = await bob.page.evaluate(() => {
    const { stream } = __qv.voice;
    __qv.leaveServer();
    return stream?.active === false && !__qv.voice.enabled;
  });
  expect(isReleased).toBe(true);
  expect(server.output()).not.toMatch(/Problem|Warning/);
});
