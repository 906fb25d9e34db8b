import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';
import type { ListedPlayer } from '#session/protocol/messages.ts';
import { interfaceProfile, profileFor } from '#simulation/playerInput/inputProfiles.ts';
import { actionLabel, boundActions, codesOf } from '../../bindings/boundActions.ts';
import { actionKeys } from '../../bindings/keyNames.ts';
import { checkedText } from '../../network/checkMessages.ts';
import { Store } from '../../ui/store.ts';
import type { VoiceClient } from '../../voice/voiceClient.ts';
import type { VoiceWorld } from '../../voice/voiceWorld.ts';

export interface ScoredPlayer extends ListedPlayer {
  /** What the mode says of the player; empty if it keeps no score. */
  readonly score: string;
}

type CommunicationPage = 'radio' | 'help' | 'scoreboard';

type PanelWorld = VoiceWorld & { readonly packages: PackageManager };
type Radio = Pick<VoiceClient, 'state' | 'selectChannel'>;

/** A modal dialog that shows the radio channels, the player's controls or the players. */
export class CommunicationPanel extends Store {
  /** Undefined while it is closed. */
  page: CommunicationPage | undefined;
  readonly voice: Radio;
  readonly #world: PanelWorld;
  readonly #onChange: () => void;

  constructor(world: PanelWorld, voice: Radio, onChange: () => void) {
    super();
    this.#world = world;
    this.voice = voice;
    this.#onChange = onChange;
  }

  get open(): boolean {
    return this.page !== undefined;
  }

  show(page: CommunicationPage): void {
    this.#setPage(page);
  }

  toggle(page: CommunicationPage): void {
    this.#setPage(page === this.page ? undefined : page);
  }

  close(): void {
    if (this.open) this.#setPage(undefined);
  }

  chooseChannel(id: string): void {
    this.voice.selectChannel(id);
    this.close();
  }

  /** The bound actions of the interface, the player's character and the mode's interface. */
  controls(): { readonly keys: string; readonly label: string }[] {
    const world = this.#world;
    const { player, preferences, packages, modeClass } = world;
    const modeProfile = modeClass?.controls?.ui;
    const profiles: InputProfile[] = [interfaceProfile(world)];
    if (player) profiles.push(profileFor(player));
    if (modeProfile && packages.controls.tables.inputs.has(modeProfile))
      profiles.push(packages.controls.get('inputs', modeProfile));
    return profiles.flatMap((profile) =>
      boundActions(profile, preferences)
        .filter((action) => codesOf(action).length > 0)
        .map((action) => ({
          keys: actionKeys(profile, action.id, preferences),
          label: actionLabel(action),
        })),
    );
  }

  players(): readonly ScoredPlayer[] {
    const { remote, participants } = this.#world;
    const listed: readonly ListedPlayer[] =
      remote?.players ?? participants.map(({ id, name }) => ({ id, name }));
    const { players } = this.#scoreboard;
    const scores = Array.isArray(players) ? players.filter(isRecord) : [];
    return listed.map((player) => ({
      ...player,
      score: checkedText(scores.find(({ id }) => id === player.id)?.text),
    }));
  }

  /** The round's score; empty if the mode keeps none. */
  get score(): string {
    return checkedText(this.#scoreboard.score);
  }

  /** The mode's `scoreboard`, which on a server any address can have sent. */
  get #scoreboard(): Record<string, unknown> {
    return fieldsOf(this.#world.status().scoreboard);
  }

  #setPage(page: CommunicationPage | undefined): void {
    this.page = page;
    this.notify();
    this.#onChange();
  }
}
