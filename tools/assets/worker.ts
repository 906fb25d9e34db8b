import { parentPort } from 'node:worker_threads';
import type { AssetJob } from './makeAssets.ts';
import type { Maker } from './maker.ts';

parentPort?.on('message', async ({ maker, file }: AssetJob) => {
  try {
    const make = ((await import(maker)) as { default: Maker }).default[file];
    if (!make) throw new Error('its maker does not make it');
    parentPort?.postMessage(await make());
  } catch (error) {
    parentPort?.postMessage(error instanceof Error ? error : new Error(String(error)));
  }
});
