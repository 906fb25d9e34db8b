import { ModeHud } from '../../../js/sdk/modes.js';
import { Announcements } from './announcements.js';
import { ClassPicker } from './classPicker.js';
import { Guide } from './guide.js';
import { GunHints } from './gunHints.js';
import { HitArcs } from './hitArcs.js';
import { Markers } from './markers.js';
import { Objectives } from './objectives.js';
import { PlayerMarkers } from './playerMarkers.js';
import { ScoreBar } from './scoreBar.js';
import { SidePicker } from './sidePicker.js';
import { STYLE } from './style.js';

/** The score, the capture points with their markers, and the choice of side and class. Everything is drawn from the status. */
export class WarHud extends ModeHud {
  static css = STYLE;

  constructor(root, world, core) {
    super(root, world, core);
    this.score = new ScoreBar(this);
    this.markers = new Markers(this);
    this.objectives = new Objectives(this);
    this.players = new PlayerMarkers(this);
    this.announcements = new Announcements(this);
    this.guide = new Guide(this);
    this.hits = new HitArcs(this);
    this.guns = new GunHints(this);

    this.respawnPicker = this.el('section', 'hud war-respawn', { ariaLabel: 'Side and class' });
    this.dialog = this.ui.dialog({ title: 'Side and class' });
    this.dialogNote = this.el('p', 'war-note', {}, this.dialog.body);
    const places = [this.respawnPicker, this.dialog.body];
    this.sidePickers = places.map((place) => new SidePicker(this, place, (id) => this.choose('side', id)));
    this.classPickers = places.map(
      (place) =>
        new ClassPicker(this, place, (id) => {
          this.choose('soldier', id);
          this.dialog.close();
        }),
    );
    this.show(this.respawnPicker, false);
  }

  update(status) {
    // Nobody comes back after the end of a round.
    const isDead = status.choosing || this.view.player?.alive === false;
    this.score.update(status);
    this.objectives.update(status);
    this.markers.update(
      isDead
        ? []
        : [
            ...this.objectives.markers.targets(status.places, status.hereId),
            ...this.players.targets(status.farPlayers),
          ],
    );
    // While the player chooses a class, nothing above the cards comes and goes.
    this.announcements.update(isDead ? [] : status.captured, status.sides);
    this.guide.update({ ...status, isDead });
    this.hits.update(isDead ? [] : status.hits);
    this.guns.update(status.guns);
    this.show(this.respawnPicker, status.choosing);
    this.text(
      this.dialogNote,
      status.canSwitch
        ? 'Your side changes at once, your class in your next life.'
        : 'Both change in your next life.',
    );
    const { sides, nextSide, fullSide, players } = status;
    if (this.changed('sides', [nextSide, fullSide, players]))
      for (const picker of this.sidePickers) picker.update({ sides, nextSide, fullSide, players });
    // The touch controls take the bottom corners.
    const { touch } = this.view.controls;
    if (this.changed('picker', [status.soldier, isDead, touch])) {
      for (const picker of this.classPickers) picker.update(status.soldier);
      const visible = !isDead;
      this.ui.base({
        status: { anchor: touch ? 'top-left' : 'bottom-left', width: 180, visible },
        weapon: { anchor: touch ? 'bottom-center' : 'bottom-right', width: 220, visible },
        hints: { anchor: 'bottom-center', width: 540 },
        crosshair: visible,
      });
    }
  }

  onAction(id, status) {
    const soldier = status.choosing && ClassPicker.classFor(id);
    if (soldier) this.choose('soldier', soldier);
    return Boolean(soldier);
  }

  pauseMenu(entries, status) {
    // A dead player gets the picker after the death screen, which no dialog can cover.
    if (status.choosing) return entries;
    return [...entries, { id: 'war.choices', label: 'Change side or class', run: () => this.dialog.open() }];
  }

  /** `choice` is one of the mode's player fields. */
  choose(choice, id) {
    this.view.command(`war.${choice}`, id);
    this.view.rememberPreferences({ [choice]: id });
  }
}
