/*
 * Shows the desktop shell's version and update state, either as a full section or as a compact
 * notice. On mount, Status asks the bridge for its information and subscribes to pushed states;
 * each render picks the newer of the two, then derives the text and at most one button from it. A
 * click calls the bridge method named by the action, and the shell's next state, not the call's
 * result, moves the display on.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import {
  type DesktopBridge,
  type DesktopInfo,
  desktopBridge,
  type UpdateState,
  type UpdateStep,
} from './desktopBridge.ts';

interface UpdateAction {
  readonly label: string;
  readonly request: 'reload' | 'checkUpdates' | 'downloadUpdate' | 'installUpdate';
  readonly disabled?: boolean;
  readonly title?: string;
}

const NOTICE_STEPS: readonly UpdateStep[] = ['available', 'downloading', 'ready', 'installing'];
/** The steps after a failed download. The check after every start also goes through them, which concerns nobody. */
const RETRY_STEPS: readonly UpdateStep[] = ['error', 'checking'];
const BUSY_STEPS: readonly UpdateStep[] = ['checking', 'downloading', 'installing'];
const CHECK_LABELS: Partial<Record<UpdateStep, string>> = {
  checking: 'Checking…',
  downloading: 'Downloading…',
};
const DOWNLOAD: UpdateAction = { label: 'Download update', request: 'downloadUpdate' };
/**
 * A step without an entry, such as `downloading`, gives a notice with text but no button.
 */
const NOTICE_ACTIONS: Partial<Record<UpdateStep, UpdateAction>> = {
  available: DOWNLOAD,
  ready: { label: 'Restart and update', request: 'installUpdate' },
  error: { label: 'Check for updates', request: 'checkUpdates' },
};

/**
 * A development build gets the reload button whatever the update state is. Otherwise the steps
 * that can proceed come first, and the rest share a check button that is disabled while the shell
 * is busy or updates are off.
 */
function sectionAction({ development }: DesktopInfo, { state, enabled }: UpdateState): UpdateAction {
  if (development) return { label: 'Reload game · F5', request: 'reload' };
  if (state === 'available') return DOWNLOAD;
  if (state === 'ready') return { label: 'Restart and install update', request: 'installUpdate' };
  return {
    label: CHECK_LABELS[state] ?? 'Check for updates',
    request: 'checkUpdates',
    disabled: !enabled || BUSY_STEPS.includes(state),
    title: enabled ? undefined : 'Choose a release host before enabling online updates.',
  };
}

/**
 * The desktop application's version and update state. Compact, it shows only while an update is offered or under way, or
 * has failed.
 */
export function DesktopStatus({ compact = false }: { readonly compact?: boolean }) {
  const bridge = desktopBridge();
  return bridge ? <Status bridge={bridge} compact={compact} /> : null;
}

function Status({ bridge, compact }: { readonly bridge: DesktopBridge; readonly compact: boolean }) {
  const [info, setInfo] = useState<DesktopInfo | 'unavailable'>();
  const [pushed, setPushed] = useState<UpdateState>();
  /** The state in which an action failed; the next state replaces the failure's text. */
  const [failedIn, setFailedIn] = useState<UpdateState>();
  // A ref, because the value is worked out during rendering and must last until the next one
  // without causing another.
  const isNoticed = useRef(false);
  // The subscription's clean-up is returned, so unmounting or a new bridge ends it. A state pushed
  // before getInfo() resolves is kept and compared later.
  useLayoutEffect(() => {
    bridge.getInfo().then(setInfo, () => setInfo('unavailable'));
    return bridge.onUpdate(setPushed);
  }, [bridge]);

  if (!info) return null;
  const attributes = compact
    ? { class: 'launcher-update-notice', 'data-update-notice': '' }
    : { class: 'launcher-section', 'data-desktop': '' };
  if (info === 'unavailable') return <section {...attributes}>Desktop status unavailable.</section>;
  // Pushed states can be older than the answer: with revision 3 in `info`, a pushed 2 is dropped
  // and a pushed 4 is used.
  const update = pushed && pushed.revision > info.updates.revision ? pushed : info.updates;
  // `error` and `checking` only prolong a notice. From the start, `error` gives false;
  // `downloading`, `error`, `checking` stays true throughout; `current` then resets it.
  isNoticed.current =
    NOTICE_STEPS.includes(update.state) || (isNoticed.current && RETRY_STEPS.includes(update.state));
  if (compact && !isNoticed.current) return null;
  const action = compact ? NOTICE_ACTIONS[update.state] : sectionAction(info, update);
  // Appears only while the state object at the click is still the current one. If a newer state
  // arrives before the request fails, that state's message stays.
  const failure = compact
    ? 'Update could not be completed. Try again in Settings.'
    : 'Desktop action could not be completed. Try again.';
  return (
    <section {...attributes}>
      {!compact && <h2>{`Desktop ${info.version}${info.development ? ' · Local testing' : ''}`}</h2>}
      <p role="status">{failedIn === update ? failure : update.message}</p>
      {action && (
        <button
          type="button"
          disabled={action.disabled}
          title={action.title}
          onClick={() => bridge[action.request]().catch(() => setFailedIn(update))}
        >
          {action.label}
        </button>
      )}
    </section>
  );
}
