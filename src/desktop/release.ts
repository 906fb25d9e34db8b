import { WEB_SITE } from './contentPolicy.ts';

export interface Release {
  /** Where updates come from; without it, the build knows of none. */
  readonly publish?: {
    readonly provider: 'generic';
    readonly url: string;
    /** The feed's host serves whole files only. */
    readonly useMultipleRangeRequest: false;
  };
}

export const RELEASE: Release = {
  publish: { provider: 'generic', url: `${WEB_SITE}/updates/`, useMultipleRangeRequest: false },
};
