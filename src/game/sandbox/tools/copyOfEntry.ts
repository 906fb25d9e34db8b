import { cloneData } from '#core/plainData.ts';
import type { SpawnEntry } from '../catalog/spawnEntry.ts';

/** A spawn entry as packages see it: a deep copy without the factory. */
export const copyOfEntry = ({ create: _factory, ...entry }: SpawnEntry): SpawnEntry => cloneData(entry);
