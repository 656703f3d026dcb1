import type { CloudRoom } from "@shared/rooms/cloud-rooms";
import type { RoomParticipants } from "../people/room-participants";
import type { RoomId } from "../room-list/room-changes";

/** The data and callbacks that the header and the side panels of an open room share. */
export interface RoomControls {
  readonly room: CloudRoom;
  readonly id: RoomId;
  /** The room's path in the rooms API. */
  readonly base: string;
  readonly participants: RoomParticipants;
  /** Whether the user may post in the room and change it. */
  readonly canPost: boolean;
  /** Reloads the room after a change. */
  readonly onChanged: () => Promise<void>;
  /** Closes the room after it was archived, deleted or left. */
  readonly onLeave: () => void;
}
