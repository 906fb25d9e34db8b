/*
 * Draws the state of a DeathPresentation, and turns a press of the primary button on the overlay
 * into a request to continue. It reads the fields at each render and holds no subscription of its
 * own.
 */
import { useBodyClass } from '../../ui/useBodyClass.ts';
import type { DeathPresentation } from './deathPresentation.ts';

interface DeathViewProps {
  readonly death: DeathPresentation;
  /** Adds the sentence about the death, where no HUD shows it. */
  readonly showsCause?: boolean;
}

export function DeathView({ death, showsCause }: DeathViewProps) {
  // Only the current death tells whether to show: text and opacity keep their last values after
  // hiding.
  const visible = death.current !== undefined;
  useBodyClass('zb-death-active', visible);
  return (
    <section
      class="zb-death-view"
      aria-label="Death"
      hidden={!visible}
      style={{ backgroundColor: `rgb(130 0 0 / ${death.opacity})` }}
      onPointerDown={(event) => event.button === 0 && void death.continue()}
    >
      {showsCause && death.current?.cause && (
        <p class="zb-death-status cause" role="status">
          {death.current.cause.text}
        </p>
      )}
      <p
        class={death.feedback ? 'zb-death-status error' : 'zb-death-status'}
        role="status"
        aria-live="polite"
      >
        {visible && death.text}
      </p>
    </section>
  );
}
