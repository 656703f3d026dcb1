import type { CloudRoom, CloudRoomMember, RoomMessage, RoomSummary } from "@shared/rooms/cloud-rooms";
import type { User, Users } from "../accounts/users";
import type { Agents } from "../agent/agents";
import type { Projects } from "../projects/service";
import type { RoomFaults } from "./faults";
import type { LoggedMessage, MessageLog } from "./message-log";
import type { Room, RoomRecords, Seat } from "./room-records";

export interface RoomDescriber {
  summary(room: Room, user: User): RoomSummary;
  room(room: Room): CloudRoom;
}

/** Converts rooms to their API representation. */
export function roomDescriber(
  rooms: Pick<RoomRecords, "log">,
  projects: Pick<Projects, "findThread" | "roomSeats" | "nameOf">,
  users: Pick<Users, "byId">,
  agents: Pick<Agents, "isAsking">,
  faults: () => RoomFaults,
): RoomDescriber {
  return {
    summary(room, user) {
      const { seats, people } = room;
      const log = rooms.log(room.roomId);
      const present = seats.filter(({ sessionId }) => projects.findThread(sessionId));
      return {
        ...describeBasics(room, log),
        project_name: projects.nameOf(room.projectId) ?? "",
        unread: log.countUnread(user.userId, room.readSeqs[user.userId] ?? 0),
        notify: faults().roomNotify[user.userId] ?? "all",
        member_project_ids: [...new Set(present.map(({ projectId }) => projectId))],
        member_count: people.length + present.length,
      };
    },
    room(room) {
      const { speaking, queue } = room;
      const conversationId = speaking && projects.roomSeats.conversationOf(speaking.sessionId);
      const log = rooms.log(room.roomId);
      return {
        ...describeBasics(room, log),
        mode: room.mode,
        responder: room.responder,
        instructions: room.instructions,
        members: describeMembers(room),
        run: {
          speaking_session_id: speaking?.sessionId ?? null,
          queued_session_ids: [...new Set(queue.map(({ sessionId }) => sessionId))],
          speaker_is_asking: conversationId != null && agents.isAsking(conversationId),
          reply_to_seq: (speaking && log.find(speaking.seq)?.replyTo) ?? null,
        },
        can_write: faults().canWriteInRooms,
      };
    },
  };

  function describeMembers({ people, seats }: Room): CloudRoomMember[] {
    const { roomNotify } = faults();
    const persons = people.map(({ memberId, userId, joinedAt }): CloudRoomMember => {
      const user = users.byId(userId);
      return {
        member_id: memberId,
        kind: "person",
        user_id: userId,
        label: user ? personLabel(user) : "",
        display_name: null,
        joined_at: joinedAt,
        deleted: false,
        status: "",
        notify: roomNotify[userId] ?? "all",
      };
    });
    const sessions = seats.map((seat): CloudRoomMember => {
      const { memberId, sessionId, projectId, displayName, joinedAt } = seat;
      return {
        member_id: memberId,
        kind: "session",
        session_id: sessionId,
        project_id: projectId,
        label: seatLabel(seat, projects.nameOf(projectId)),
        ...(displayName && { name: displayName }),
        bot_name: projects.nameOf(projectId) ?? seat.botName,
        display_name: displayName,
        joined_at: joinedAt,
        deleted: !projects.findThread(sessionId),
        status: projects.roomSeats.statusOf(sessionId),
        notify: roomNotify[sessionId] ?? "all",
      };
    });
    return [...persons, ...sessions];
  }
}

function describeBasics({ roomId, projectId, name, topic, archivedAt }: Room, log: MessageLog) {
  return { room_id: roomId, project_id: projectId, name, topic, archived_at: archivedAt, last_seq: log.lastSeq };
}

export function describeMessage({ id, seq, at, text, sender }: LoggedMessage, log: MessageLog): RoomMessage {
  const { count, lastAt } = log.repliesTo(seq);
  return {
    message_id: id,
    seq,
    created_at: at,
    text,
    sender_kind: sender.kind,
    sender_label: sender.label,
    ...(sender.kind === "session" ? { sender_session_id: sender.sessionId } : { sender_user_id: sender.userId }),
    reply_count: count,
    ...(lastAt && { last_reply_at: lastAt }),
  };
}

export function personLabel({ account, email }: Pick<User, "account" | "email">): string {
  return account.name || email;
}

/** The start of the session's id and the bot's name in the room, such as `3f2a91bc "Milo"`. */
export function seatLabel({ sessionId, displayName, botName }: Seat, currentName: string | undefined): string {
  const name = displayName ?? currentName ?? botName;
  return `${sessionId.slice(0, 8)} "${name.replace(/\s+/g, " ")}"`;
}
