import { HeadlessPresentation } from '#game/presentation/headlessPresentation.ts';
import type { Presentation } from '#game/presentation/presentation.ts';
import type { Stage } from '../rendering/stage.ts';
import { BrowserPresentation } from './browserPresentation.ts';

/** What shows a world on a stage; without one nobody sees it. */
export const createPresentation = (stage?: Stage): Presentation =>
  stage ? new BrowserPresentation(stage) : new HeadlessPresentation();
