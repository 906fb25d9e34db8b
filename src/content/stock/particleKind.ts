import type { SurfaceEffect } from './models.ts';

/** The particles that impacts and explosions emit. */
export type ParticleKind = SurfaceEffect | 'blood' | 'dirt' | 'fire' | 'smoke' | 'splash';
