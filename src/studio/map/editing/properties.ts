// The properties form: a draft of the selected object, which changes the map only when it is applied.
import { DOOR_DEFAULTS, type DoorSwing, isDoorSwing } from '#content/definitions/objects/doors.ts';
import { groupObjects } from '#content/documents/selection.ts';
import { assert } from '#core/checks.ts';
import { isRecord, type PlainRecord, sameData, textOf } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { selectionPreview } from '#game/sandbox/workflow/transformPreview.ts';
import { MathUtils } from '#scene/three.ts';
import type { MapWorkshop, PlacedObject } from '../mapWorkshop.ts';
import { edit } from './change.ts';
import { objectName } from './objectName.ts';
import { groupById, members, selectedObject } from './selection.ts';
import { hangingZoneNote } from './zoneFloor.ts';

export interface DoorFields {
  hinge: 'left' | 'right';
  hingeDepth: number;
  locked: boolean;
  swing: DoorSwing;
  openDegrees: number;
  duration: number;
}

export interface PropertiesDraft {
  readonly source: PlacedObject | undefined;
  position: Vector3Tuple;
  size: Vector3Tuple;
  yawDegrees: number;
  placeName: string;
  /** The object's properties as JSON text. */
  settings: string;
  readonly door: DoorFields;
}

const drafts = new WeakMap<MapWorkshop, PropertiesDraft>();

const degrees = (radians: number): number => Number(MathUtils.radToDeg(radians).toFixed(4));
const indented = (properties: object): string => JSON.stringify(properties, undefined, 2);

export const hasPlaceName = (object: PlacedObject | undefined): boolean =>
  object?.type === 'point' || object?.type === 'zone';

/** The draft of the selected object. It starts afresh when another object is selected, or this one is edited. */
export function propertiesDraft(workshop: MapWorkshop): PropertiesDraft {
  const source = selectedObject(workshop);
  const kept = drafts.get(workshop);
  if (kept && kept.source === source) return kept;
  const draft = draftOf(source);
  drafts.set(workshop, draft);
  return draft;
}

/** Whether the draft has anything to apply. */
export function isDraftEdited(workshop: MapWorkshop): boolean {
  const draft = propertiesDraft(workshop);
  return !sameData(draft, draftOf(draft.source));
}

function draftOf(source: PlacedObject | undefined): PropertiesDraft {
  const { position = [0, 0, 0], size = [1, 1, 1], yaw = 0, properties = {} } = source ?? {};
  const number = (value: unknown, fallback: number): number => (typeof value === 'number' ? value : fallback);
  return {
    source,
    position: [...position],
    size: [...size],
    yawDegrees: degrees(yaw),
    placeName: textOf(properties.name),
    settings: indented(properties),
    door: {
      hinge: properties.hinge === 'right' ? 'right' : 'left',
      hingeDepth: number(properties.hingeDepth, 0),
      locked: properties.locked === true,
      swing: isDoorSwing(properties.swing) ? properties.swing : DOOR_DEFAULTS.swing,
      openDegrees: degrees(number(properties.openAngle, DOOR_DEFAULTS.openAngle)),
      duration: number(properties.duration, DOOR_DEFAULTS.duration),
    },
  };
}

function parseSettings({ settings }: PropertiesDraft): PlainRecord {
  const parsed: unknown = JSON.parse(settings);
  assert(isRecord(parsed), 'Advanced object settings must be an object inside { and }.');
  return parsed as PlainRecord;
}

/** Writes all door fields into the draft's settings text. */
export function setDoorFields(workshop: MapWorkshop, fields: Partial<DoorFields>): void {
  const draft = propertiesDraft(workshop);
  const { openDegrees, ...door } = Object.assign(draft.door, fields);
  draft.settings = indented({ ...parseSettings(draft), ...door, openAngle: MathUtils.degToRad(openDegrees) });
}

export async function applyProperties(workshop: MapWorkshop): Promise<void> {
  const draft = propertiesDraft(workshop);
  const { source, position, size, yawDegrees } = draft;
  if (!source) return;
  const properties = parseSettings(draft);
  if (hasPlaceName(source)) properties.name = draft.placeName.trim();
  // The field shows a rounded angle, which must not replace the exact one.
  const yaw = yawDegrees === degrees(source.yaw) ? source.yaw : MathUtils.degToRad(yawDegrees);
  const { id } = source;
  const isMoved = yaw !== source.yaw || !sameData(position, source.position);
  // The rest of the selection goes with it, as with the Gravity tool.
  const others = isMoved ? members(workshop).filter((member) => member !== id) : [];
  const { objects } = workshop.document.data;
  const moved = selectionPreview(objects, others, id, position, yaw - source.yaw);
  await edit(workshop, {
    action: 'batch',
    commands: [
      { action: 'manipulate', id, transform: { position, size, yaw } },
      ...moved.map((copy) => {
        const transform = { position: copy.position, yaw: copy.yaw };
        return { action: 'manipulate', id: copy.id, transform } as const;
      }),
      ...(sameData(properties, source.properties ?? {})
        ? []
        : [{ action: 'configure', id, properties } as const]),
    ],
  });
  // What was typed may mean the same as before, such as other spaces.
  drafts.delete(workshop);
  workshop.note(hangingZoneNote(workshop) ?? 'Properties applied.');
}

/**
 * Applies typed properties, if there are any. Call it before something else changes the selection or its objects, which
 * would drop them. It rejects if they are refused, so that the user can correct them.
 */
export const applyTyped = (workshop: MapWorkshop): Promise<void> | undefined =>
  !workshop.testing && isDraftEdited(workshop)
    ? applyProperties(workshop).catch((failure) => {
        // The click or key that led here was about something else.
        throw new Error(
          `The typed properties can't be applied. Correct them, or undo: ${reasonOf(failure)}`,
          { cause: failure },
        );
      })
    : undefined;

/** Drops typed properties. Returns whether there were any. */
export function undoTyping(workshop: MapWorkshop): boolean {
  const wasEdited = isDraftEdited(workshop);
  drafts.delete(workshop);
  return wasEdited;
}

export function selectionLine(workshop: MapWorkshop): string {
  const object = selectedObject(workshop);
  if (!object) return 'No object selected';
  const line = `${objectName(workshop.document.data.objects, object)} · ${object.type}`;
  const group = groupById(workshop, workshop.scope);
  if (group)
    return `${line} · ${group.label || group.id} (${groupObjects(workshop.document, group.id).length})`;
  const others = members(workshop).length - 1;
  return others > 0 ? `${line} · +${others} selected` : line;
}
