// The buttons of the configuration panel, and the points that they let the author pick on the model.
import { perAxis, type Vector3Tuple } from '#core/vector.ts';
import type { Action, ActionTable } from '#studio/shared/page/studioPage.ts';
import { tupleOf } from '#studio/shared/project/draftValues.ts';
import type { PickedPoint, VehicleWorkshop } from '../vehicleWorkshop.ts';
import { objectsOf } from './modelObjects.ts';
import { setPivot, setPivotToObjects } from './pivots.ts';
import { addSeat, placeMount, removeSeat, setSeatPosition } from './rigEdits.ts';
import { boxesOf, namesOf, partsOf, seatsOf } from './vehicleDraft.ts';

const PLACED: Readonly<Record<PickedPoint, string>> = {
  pivot: 'part pivot',
  seat: 'seat point',
  mount: 'firing point',
};

/** Applies a point picked on the model to the pending placement. */
export function placePoint(workshop: VehicleWorkshop, point: Vector3Tuple): void {
  const { pick } = workshop;
  if (!pick) return;
  workshop.pick = undefined;
  workshop.change((draft) => {
    if (pick === 'pivot') setPivot(draft, workshop.partId, point);
    else if (pick === 'mount') placeMount(draft, workshop.mountId, point);
    else setSeatPosition(draft, workshop.seatIndex, point);
  });
  workshop.page.note(`Placed the selected ${PLACED[pick]}.`);
}

export function panelActions(workshop: VehicleWorkshop): ActionTable {
  const part = () => partsOf(workshop.draft).get(workshop.partId);
  const seat = () => seatsOf(workshop.draft)[workshop.seatIndex];
  const noPart = () => !part() && 'This preset has no moving part selected.';
  const noSeat = () => !seat() && 'This vehicle has no seat.';

  const quarterTurn = (label: string, axis: number): Action => ({
    label,
    run() {
      const from = tupleOf(workshop.draft.model?.rotation);
      workshop.transformModel({
        rotation: perAxis((other) => from[other] + (other === axis ? Math.PI / 2 : 0)),
      });
    },
  });
  const picking = (label: string, point: PickedPoint, why: Action['why']): Action => ({
    label,
    why,
    active: () => workshop.pick === point,
    run() {
      if (why?.()) return;
      workshop.pick = point;
      workshop.page.note(`Click the model to place the selected ${PLACED[point]}.`);
    },
  });

  return {
    'rotate-x': quarterTurn('Tilt X +90°', 0),
    'rotate-y': quarterTurn('Turn Y +90°', 1),
    'rotate-z': quarterTurn('Roll Z +90°', 2),
    'pick-pivot': picking('Pick pivot on model', 'pivot', noPart),
    'pick-seat': picking('Pick seat point on model', 'seat', noSeat),
    'pick-mount': picking(
      'Pick firing point on model',
      'mount',
      () => !workshop.mountId && 'This vehicle has no firing point.',
    ),
    'assign-part': {
      label: 'Assign selected objects',
      why: noPart,
      run() {
        const objects = workshop.preview.objects();
        workshop.unapplied.nodes ??= namesOf(part()?.nodes).filter((name) => objects.has(name));
        workshop.applyTyped();
      },
    },
    'part-origin': {
      label: 'Use selected object origin',
      why: noPart,
      run() {
        workshop.applyTyped();
        const objects = workshop.preview.objects();
        if (objectsOf(part(), objects).length > 0)
          workshop.change((draft) => setPivotToObjects(draft, workshop.partId, objects));
      },
    },
    'add-collision': {
      label: 'Add box',
      run: () =>
        workshop.change((draft) => {
          draft.hitBoxes = [...boxesOf(draft), { x: 0, y: 1, z: 0, w: 1, h: 1, l: 1 }];
          workshop.collisionIndex = draft.hitBoxes.length - 1;
        }),
    },
    'remove-collision': {
      label: 'Remove box',
      run() {
        if (boxesOf(workshop.draft).length < 2)
          return workshop.page.note('Keep at least one collision box.', true);
        workshop.change((draft) => {
          draft.hitBoxes = boxesOf(draft).toSpliced(workshop.collisionIndex, 1);
          workshop.collisionIndex = 0;
        });
      },
    },
    'add-seat': {
      label: 'Add passenger seat',
      run: () =>
        workshop.change((draft) => {
          workshop.seatIndex = addSeat(draft);
        }),
    },
    'remove-seat': {
      label: 'Remove selected seat',
      run() {
        if (workshop.seatIndex === 0 || seat()?.helm)
          return workshop.page.note('Keep the driver or helm seat.', true);
        workshop.change((draft) => {
          removeSeat(draft, workshop.seatIndex);
          workshop.seatIndex = 0;
        });
      },
    },
    'assign-weapons': {
      label: 'Apply seat weapons',
      why: noSeat,
      run() {
        workshop.unapplied.weapons ??= namesOf(seat()?.weapons);
        workshop.applyTyped();
      },
    },
    'apply-json': {
      label: 'Apply configuration',
      run: () => workshop.applyDefinition(),
    },
  };
}
