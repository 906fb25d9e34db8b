import type { MapObject } from '#content/documents/mapDocument.ts';
import type { Optional } from '#core/optional.ts';
import type { DoorSnapshot } from '#simulation/doors/doorRecord.ts';
import type { ActorRef } from '../characters/actorHandles.ts';
import type { ServiceContext } from '../serviceContext.ts';

const DOOR = { type: 'door', color: 0x846345 } as const;

/** The hinged doors of the round. */
export interface DoorServices {
  /** In creation order. */
  list(): DoorSnapshot[];
  /** The id of an object's door is `objects.inspect(object).door`. */
  get(id: string): DoorSnapshot;
  create(definition: Optional<MapObject, 'type' | 'color'>): DoorSnapshot;
  /** Removes the door, and the object that it is part of, if any. */
  remove(id: string): void;
  /** Uses the door as a player would. Returns false if it is out of reach or access is denied. */
  use(actor: ActorRef, id: string): boolean;
  /** Opens or closes the door, ignoring locks. */
  setOpen(id: string, isOpen: boolean): boolean;
  setLocked(id: string, isLocked: boolean): boolean;
  /** Invalidates paths through doors. Call it after the mode's access rules change. */
  invalidateAccess(): void;
}

export function createDoorServices({ world, active, actor }: ServiceContext): DoorServices {
  const { doors, objects } = world;
  return Object.freeze<DoorServices>({
    list() {
      active();
      return doors.list.map((door) => doors.snapshot(door));
    },
    get(id) {
      active();
      return doors.snapshot(doors.require(id));
    },
    create(definition) {
      active();
      return doors.snapshot(doors.create({ ...DOOR, ...definition }));
    },
    remove(id) {
      active();
      const door = doors.require(id);
      const owner = [...objects.records.values()].find((object) => object.door === door);
      if (owner) objects.remove(owner.handle);
      else doors.remove(id);
    },
    use: (who, id) => doors.use(actor(who), id),
    setOpen(id, isOpen) {
      active();
      return doors.setOpen(id, isOpen);
    },
    setLocked(id, isLocked) {
      active();
      return doors.setLocked(id, isLocked);
    },
    invalidateAccess() {
      active();
      doors.revision++;
    },
  });
}
