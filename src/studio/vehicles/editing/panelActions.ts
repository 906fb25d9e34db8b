// The buttons of the configuration panel, and the points that they let the author pick on the model.
import { vehicleDefinition } from '#content/definitions/vehicles/vehicleDefinition.ts';
import { assert } from '#core/checks.ts';
import { perAxis, V, type Vector3Tuple } from '#core/vector.ts';
import type { Action, ActionTable } from '#studio/shared/page/studioPage.ts';
import type { Placement, VehicleState } from '../vehicleWorkshop.ts';
import { addSeat, placeMount, removeSeat, setPivot, setSeatPosition } from './rigEdits.ts';
import { boxesOf, namesOf, partsOf, seatsOf, tupleOf } from './vehicleDraft.ts';

const PLACED: Readonly<Record<Placement, string>> = {
  pivot: 'part pivot',
  seat: 'seat point',
  mount: 'firing point',
};

/** Applies a point picked on the model to the pending placement. */
export function placePoint(state: VehicleState, point: Vector3Tuple): void {
  const { pick } = state;
  if (!pick) return;
  state.pick = undefined;
  state.change((draft) => {
    if (pick === 'pivot') setPivot(draft, state.partId, point);
    else if (pick === 'mount') placeMount(draft, state.mountId, point);
    else setSeatPosition(draft, state.seatIndex, point);
  });
  state.page.note(`Placed the selected ${PLACED[pick]}.`);
}

export function panelActions(state: VehicleState): ActionTable {
  const part = () => partsOf(state.draft).get(state.partId);
  const seat = () => seatsOf(state.draft)[state.seatIndex];
  const noPart = () => !part() && 'This preset has no moving part selected.';
  const noSeat = () => !seat() && 'This vehicle has no seat.';

  const quarterTurn = (label: string, axis: number): Action => ({
    label,
    run() {
      const from = tupleOf(state.draft.model?.rotation);
      state.transformModel({
        rotation: perAxis((other) => from[other] + (other === axis ? Math.PI / 2 : 0)),
      });
    },
  });
  const picking = (label: string, placement: Placement, why: Action['why']): Action => ({
    label,
    why,
    active: () => state.pick === placement,
    run() {
      state.pick = placement;
      state.page.note(`Click the model to place the selected ${PLACED[placement]}.`);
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
      () => !state.mountId && 'This vehicle has no firing point.',
    ),
    'assign-part': {
      label: 'Assign selected objects',
      why: noPart,
      run() {
        const known = state.preview.objects();
        const nodes = (state.unapplied.nodes ?? namesOf(part()?.nodes)).filter((name) => known.has(name));
        state.unapplied.nodes = undefined;
        state.change(() => Object.assign(part() ?? {}, { nodes }));
      },
    },
    'part-origin': {
      label: 'Use selected object origin',
      why: noPart,
      run() {
        const node = state.preview.objects().get(namesOf(part()?.nodes)[0] ?? '');
        if (node)
          state.change((draft) => setPivot(draft, state.partId, node.getWorldPosition(new V()).toArray()));
      },
    },
    'add-collision': {
      label: 'Add box',
      run: () =>
        state.change((draft) => {
          draft.hitBoxes = [...boxesOf(draft), { x: 0, y: 1, z: 0, w: 1, h: 1, l: 1 }];
          state.collisionIndex = draft.hitBoxes.length - 1;
        }),
    },
    'remove-collision': {
      label: 'Remove box',
      run() {
        assert(boxesOf(state.draft).length > 1, 'Keep at least one collision box.');
        state.change((draft) => {
          draft.hitBoxes = boxesOf(draft).toSpliced(state.collisionIndex, 1);
          state.collisionIndex = 0;
        });
      },
    },
    'add-seat': {
      label: 'Add passenger seat',
      run: () =>
        state.change((draft) => {
          state.seatIndex = addSeat(draft);
          state.unapplied.weapons = undefined;
        }),
    },
    'remove-seat': {
      label: 'Remove selected seat',
      run() {
        assert(state.seatIndex > 0 && !seat()?.helm, 'Keep the driver or helm seat.');
        state.change((draft) => {
          removeSeat(draft, state.seatIndex);
          state.seatIndex = 0;
          state.unapplied.weapons = undefined;
        });
      },
    },
    'assign-weapons': {
      label: 'Apply seat weapons',
      why: noSeat,
      run() {
        const weapons = [...(state.unapplied.weapons ?? namesOf(seat()?.weapons))];
        state.unapplied.weapons = undefined;
        state.change(() => Object.assign(seat() ?? {}, { weapons }));
      },
    },
    'apply-json': {
      label: 'Apply configuration',
      run() {
        const { json = JSON.stringify(state.draft) } = state.unapplied;
        // Normalised definitions are frozen, and may hold undefined members.
        const definition = JSON.parse(JSON.stringify(vehicleDefinition(JSON.parse(json))));
        state.unapplied = {};
        state.change((_draft, entry) => Object.assign(entry, { definition }));
      },
    },
  };
}
