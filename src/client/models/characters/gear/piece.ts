import type { SkinBuilder } from '../figure/skinBuilder.ts';

/** Adds something worn to a body, in its colour (0xRRGGBB) or its own. */
export type Piece = (body: Pick<SkinBuilder, 'follow' | 'add'>, color?: number) => unknown;
