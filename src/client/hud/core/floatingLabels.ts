import { V } from '#core/vector.ts';
import type { Camera } from '#scene/three.ts';
import { addElement } from '#sdk/hud/elements.ts';
import type { HudViewport, ScreenBox } from '#sdk/hud/hudHost.ts';
import { setClass, setHidden, setStyle, setText } from '#sdk/hud/pageWrites.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { seesEyes } from '#simulation/rays/lineOfSight.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import { byId } from '../byId.ts';
import type { HudSource } from '../hudSource.ts';
import type { HudWorld } from '../hudWorld.ts';
import { barWidth } from './meters.ts';

/** Metres: the label's height above the eye or the hull, and the distance up to which it shows. */
const CHARACTER_LABEL = { height: 0.55, range: 70 };
const BOAT_LABEL = { height: 2.6, range: 110 };
/** Metres between a character's `pos` and its eyes, at most: in the seat of a large vehicle. */
const MAX_EYE_OFFSET = 10;
/** Pixels at scale 1; the widths are halves. */
const LABEL_SIZE = { padding: 8, letter: 4, height: 20 };
/** How much further a hidden name counts as being, so that two at the same distance don't take turns. */
const COVERED_FACTOR = 1.25;
/** In normalized device coordinates; leaves room for a label that is partly on screen. */
const SCREEN_EDGE = 1.1;

interface Label {
  readonly element: HTMLElement;
  readonly text: HTMLElement;
  /** A swimmer's stamina, or a boat's health. */
  readonly bar: HTMLElement;
  placedInFrame: number;
  /** What it shows. Dozens of labels move in every frame, so they are compared here, before any string is built. */
  x: number;
  y: number;
  caption: string;
  isSwimming: boolean;
  /** Metres from the camera. */
  distance: number;
  /** Whether its name would cover a nearer one, and is hidden. */
  isCovered: boolean;
}

const rank = ({ distance, isCovered }: Label): number => distance * (isCovered ? COVERED_FACTOR : 1);

const eye = new V();
const point = new V();

/** The labels over nearby characters and damaged boats. */
export class FloatingLabels {
  readonly tags = new Map<Character | Boat, Label>();
  #frame = 0;
  #boxes: readonly ScreenBox[] = [];

  update(world: HudWorld, player: Character, camera: Camera, viewport: HudViewport, source: HudSource): void {
    this.#frame++;
    for (const boat of world.boats) {
      // A harbour full of intact boats would fill the view with bars.
      if (!boat.afloat || boat.health >= boat.maxHealth || (player.aboard && boat === player.boat)) continue;
      point.set(boat.x, boat.group.position.y + BOAT_LABEL.height, boat.z);
      const distance = projectPoint(camera, BOAT_LABEL.range);
      if (distance === undefined) continue;
      setStyle(
        this.#place(boat, 'boat', viewport, distance).bar,
        'width',
        barWidth(boat.health / boat.maxHealth),
      );
    }
    for (const character of world.characters) {
      if (character === player || character.removed || !character.alive) continue;
      if (isFarAway(character, camera)) continue;
      point.copy(character.eyeWorld(eye)).y += CHARACTER_LABEL.height;
      // Cheapest test first: the raycast is left for enemies whose label would show.
      const distance = projectPoint(camera, CHARACTER_LABEL.range);
      if (distance === undefined) continue;
      const tag = source.tag(character);
      const text = typeof tag === 'string' || typeof tag === 'number' ? String(tag) : '';
      const isSwimming = character.state === 'swim';
      if (tag === null || (!text && !isSwimming)) continue;
      if (character.team !== player.team && !seesEyes(world, camera.position, eye)) continue;
      const label = this.#place(character, 'person', viewport, distance);
      if (text !== label.caption) setText(label.text, text);
      if (isSwimming !== label.isSwimming) setClass(label.element, 'swimming', isSwimming);
      label.caption = text;
      label.isSwimming = isSwimming;
      if (isSwimming) setStyle(label.bar, 'width', `${Math.round(character.stamina)}%`);
    }
    this.tags.forEach(this.#showOrDrop);
    this.#hideCoveredNames(viewport);
  }

  /** Where the names are that the last update placed. */
  boxes(): readonly ScreenBox[] {
    return this.#boxes;
  }

  clear(): void {
    for (const { element } of this.tags.values()) element.remove();
    this.tags.clear();
    this.#boxes = [];
  }

  /** Moves an entity's label to the projected `point`. */
  #place(
    entity: Character | Boat,
    kind: 'person' | 'boat',
    { width, height }: HudViewport,
    distance: number,
  ): Label {
    let label = this.tags.get(entity);
    if (!label) {
      label = createLabel(kind);
      this.tags.set(entity, label);
    }
    if (label.placedInFrame !== this.#frame - 1) setHidden(label.element, false);
    label.placedInFrame = this.#frame;
    const x = Math.round((0.5 + 0.5 * point.x) * width * 10) / 10;
    const y = Math.round((0.5 - 0.5 * point.y) * height * 10) / 10;
    if (x !== label.x || y !== label.y) label.element.style.transform = `translate(${x}px, ${y}px)`;
    label.x = x;
    label.y = y;
    label.distance = distance;
    return label;
  }

  /** Of names that overlap, the nearest one shows. */
  #hideCoveredNames({ scale }: HudViewport): void {
    const boxes: ScreenBox[] = [];
    const placed = [...this.tags.values()].filter(
      ({ placedInFrame, caption }) => placedInFrame === this.#frame && caption !== '',
    );
    for (const label of placed.sort((a, b) => rank(a) - rank(b))) {
      const box = boxOf(label, Math.max(1, scale));
      const isCovered = boxes.some((other) => overlap(box, other));
      if (!isCovered) boxes.push(box);
      if (isCovered !== label.isCovered) setClass(label.element, 'covered', isCovered);
      label.isCovered = isCovered;
    }
    this.#boxes = boxes;
  }

  readonly #showOrDrop = ({ element, placedInFrame }: Label, entity: Character | Boat): void => {
    if (entity.removed || !entity.alive) {
      element.remove();
      this.tags.delete(entity);
    } else if (placedInFrame === this.#frame - 1) setHidden(element, true);
  };
}

/** Spares most of a large battle the search for their eyes. Aboard a boat, `pos` is out of date. */
const isFarAway = ({ aboard, pos }: Character, camera: Camera): boolean =>
  !aboard && pos.distanceToSquared(camera.position) > (CHARACTER_LABEL.range + MAX_EYE_OFFSET) ** 2;

/** Projects `point` in place. Returns its distance in metres if it is in range and on screen. */
function projectPoint(camera: Camera, range: number): number | undefined {
  const distance = point.distanceTo(camera.position);
  if (distance > range) return undefined;
  const { x, y, z } = point.project(camera);
  return z <= 1 && Math.abs(x) < SCREEN_EDGE && Math.abs(y) < SCREEN_EDGE ? distance : undefined;
}

/** The name's width is estimated: measuring it costs a layout. */
function boxOf({ caption, x, y }: Label, scale: number): ScreenBox {
  const halfWidth = (LABEL_SIZE.padding + LABEL_SIZE.letter * caption.length) * scale;
  return { left: x - halfWidth, right: x + halfWidth, top: y - LABEL_SIZE.height * scale, bottom: y };
}

const overlap = (a: ScreenBox, b: ScreenBox): boolean =>
  a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;

function createLabel(kind: 'person' | 'boat'): Label {
  const element = addElement(byId('bars') ?? document.body, 'div', `tag ${kind}`);
  const text = addElement(element, 'span');
  const bar = addElement(addElement(element, 'div', kind === 'boat' ? 'tag-health' : 'tag-stamina'), 'i');
  return {
    element,
    text,
    bar,
    placedInFrame: 0,
    x: Number.NaN,
    y: Number.NaN,
    caption: '',
    isSwimming: false,
    distance: 0,
    isCovered: false,
  };
}
