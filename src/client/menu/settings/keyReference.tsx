import { SHOOTER_INPUT } from '#content/definitions/input/builtinInputs.ts';
import type { World } from '#game/world/world.ts';
import { interfaceProfile, profileFor } from '#simulation/playerInput/inputProfiles.ts';
import { actionLabel, type BindingPreferences, boundActions, codesOf } from '../../bindings/boundActions.ts';
import { actionKeys } from '../../bindings/keyNames.ts';
import { Disclosure } from '../../ui/disclosure.tsx';

interface Props {
  readonly world: World;
  readonly preferences: BindingPreferences;
}

/** Every bound key of the interface and of the player's current body. */
export function KeyReference({ world, preferences }: Props) {
  const profiles = [interfaceProfile(world), world.player ? profileFor(world.player) : SHOOTER_INPUT];
  return (
    <Disclosure summary="Keyboard & mouse reference" class="boxed">
      <dl class="key-reference">
        {profiles.flatMap((profile) =>
          boundActions(profile, preferences)
            .filter((action) => codesOf(action).length > 0)
            .map((action) => (
              <div key={`${profile.id} ${action.id}`}>
                <dt>
                  <kbd>{actionKeys(profile, action.id, preferences)}</kbd>
                </dt>
                <dd>{actionLabel(action)}</dd>
              </div>
            )),
        )}
        <div>
          <dt>Equipment</dt>
          <dd>
            Scroll to change equipment. With the radio equipped, hold primary action to transmit and open its
            item menu to select a channel. X cycles the equipped Creator Tool’s modes by default.
          </dd>
        </div>
      </dl>
    </Disclosure>
  );
}
