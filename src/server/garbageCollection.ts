import { setFlagsFromString } from 'node:v8';

const FLAGS = [
  // Snapshot data lives for some ticks. V8 would soon allocate such objects in the old generation, where dead ones keep
  // all that they refer to alive until the next full collection, and make each minor one much longer.
  '--no-allocation-site-pretenuring',
  // Start minor collections between ticks when the young generation is half full. A tick adds up to a third, so that at
  // the default of 80 % every twentieth tick would be interrupted.
  '--minor-gc-task-trigger=50',
  // Let the heap triple before a full collection, whose marking slows several ticks down. By default V8 starts one every
  // few seconds.
  '--heap-growing-percent=200',
];

/**
 * Makes V8 collect garbage between the ticks rather than during them, at the cost of memory. The size of the young
 * generation can't be set at run time: the server is started with `--max-semi-space-size=64`.
 */
export function keepCollectionsOutOfTicks(): void {
  for (const flag of FLAGS) setFlagsFromString(flag);
}
