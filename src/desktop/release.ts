import { WEB_SITE } from './contentPolicy.ts';

export interface Release {
  /** The update feed. Without it, updates are disabled. */
  readonly publish?: {
    readonly provider: 'generic';
    readonly url: string;
    /** The feed's host doesn't support range requests. */
    readonly useMultipleRangeRequest: false;
  };
}

export const RELEASE: Release = {
  publish: { provider: 'generic', url: `${WEB_SITE}/updates/`, useMultipleRangeRequest: false },
};
