import { HeadlessPresentation } from '#game/presentation/headlessPresentation.ts';
import type { Presentation } from '#game/presentation/presentation.ts';
import type { Stage } from '../rendering/stage.ts';
import { BrowserPresentation } from './browserPresentation.ts';

/** Creates the presentation for a stage, or a headless one without it. */
export const createPresentation = (stage?: Stage): Presentation =>
  stage ? new BrowserPresentation(stage) : new HeadlessPresentation();
