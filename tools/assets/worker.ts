/*
 * Answers each job by loading its generator and posting back the result, with `portableMath.ts`
 * loaded before any generator.
 */
import './portableMath.ts';
import { parentPort } from 'node:worker_threads';
import type { AssetJob } from './generateAssets.ts';
import type { AssetGenerator } from './generator.ts';

parentPort?.on('message', async ({ generator, file }: AssetJob) => {
  try {
    const generate = ((await import(generator)) as { default: AssetGenerator }).default[file];
    if (!generate) throw new Error('its generator does not list it');
    parentPort?.postMessage(await generate());
  } catch (error) {
    // Failures are posted too, always as an `Error`, so the receiver can tell them from results.
    parentPort?.postMessage(error instanceof Error ? error : new Error(String(error)));
  }
});
