import type { SurfaceEffect } from './models.ts';

/** What a hit throws up, or an explosion. */
export type ParticleKind = SurfaceEffect | 'blood' | 'dirt' | 'fire' | 'smoke' | 'splash';
