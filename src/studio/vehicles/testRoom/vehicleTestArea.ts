// The map and the game mode in which a vehicle is tested.
import type { MapDocument, MapObject } from '#content/documents/mapDocument.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import type { Participant } from '#game/world/participant.ts';

export const VEHICLE_TEST_MODE = 'vehicleWorkshopTest';

const block = (id: string, position: MapObject['position'], size: MapObject['size'], color: number) =>
  ({ id, type: 'block', position, size, color, yaw: 0, properties: {} }) as MapObject;

/** Dry land with a runway and a bump, or open water with a dock. */
export function vehicleTestRoomDocument(water = false): MapDocument {
  const label = water ? 'Boat test area' : 'Vehicle test area';
  const area = newMap({ id: 'vehicle-test-area', label, size: 256 });
  const { data } = area;
  if (data.terrain) data.terrain.origin = [-128, water ? -8 : 2, -128];
  data.spawn = [0, water ? 1 : 2, 12];
  data.objects = water
    ? [block('boarding-dock', [0, 0, 12], [7, 1, 14], 0x8e7050)]
    : [
        block('runway', [0, 2.02, -40], [16, 0.05, 170], 0x59616a),
        block('bump', [22, 2.12, -12], [12, 0.24, 0.8], 0xa69767),
      ];
  return area;
}

export class VehicleTestMode extends GameMode {
  static override readonly id = VEHICLE_TEST_MODE;
  static override readonly label = 'Vehicle test area';

  override join(participant: Participant): void {
    super.join(participant);
    const { character } = participant;
    if (!character) return;
    this.game.actors.face(character, 0);
    this.game.equipment.outfit(character, ['tshirt', 'cargoPants', 'sneakers']);
  }

  override onDeathContinue(participant: Participant): void {
    this.spawnParticipant(participant, this.participantSpot(participant));
    this.join(participant);
  }
}
