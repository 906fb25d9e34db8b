import { beach } from './beach.ts';
import { commercial } from './commercial.ts';
import type { DistrictBuilder } from './district.ts';
import { downtown } from './downtown.ts';
import { harbor } from './harbor.ts';
import { industrial } from './industrial.ts';
import { lot } from './lot.ts';
import { park } from './park.ts';
import { plaza } from './plaza.ts';
import { suburb } from './suburb.ts';

/** The district builders, by the name used in block definitions. */
export const DISTRICTS = {
  downtown,
  commercial,
  suburb,
  industrial,
  lot,
  harbor,
  beach,
  park,
  plaza,
} as const satisfies Readonly<Record<string, DistrictBuilder>>;
