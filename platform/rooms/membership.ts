import { findRoomTokens, MENTION_ID_MIN } from "@shared/rooms/mention-tokens";
import { accountsOf } from "../accounts/memberships";
import type { User } from "../accounts/users";
import type { Project } from "../projects/project-records";
import type { Projects } from "../projects/service";
import type { Room, RoomRecords, Seat } from "./room-records";
import type { RoomTurns } from "./turns";

/** The number of earlier messages that a bot receives when it joins a room. */
const TOLD_NEW_BOT = 20;

/** A key in `readSeqs` for people who have left the account: the room still counts as shared with them. */
const FORMER_MEMBER = "former member";

/** The people and bots in a room, and which messages the people have read. */
export interface Membership {
  /**
   * Adds a person to the room. Earlier messages count as read if the person joins by themselves, and as unread if
   * another user adds them.
   */
  addPerson(room: Room, person: User, by: User): Room;
  removePerson(room: Room, userId: string): void;
  /** Marks the messages up to `seq`, or all, as read. */
  markRead(room: Room, user: User, seq?: number): Room;
  addSeat(room: Room, seat: Pick<Seat, "sessionId" | "projectId" | "ownerId" | "botName">): void;
  /** Adds the threads of the room's bot that the text mentions by id, if they belong to the user. */
  addMentioned(room: Room, user: User, text: string): Room;
  renameSeat(room: Room, sessionId: string, displayName: string | null): void;
  removeSeats(room: Room, seats: readonly Seat[]): Promise<void>;
  /** Removes a user who has lost access, with their bots. */
  removeUser(room: Room, userId: string): Promise<void>;
  /** Whether the user may decide when the room's bots respond: admins may, others only for their own threads. */
  canPromptAll(room: Room, project: Project, user: User): boolean;
}

export function hasPerson({ people }: Room, { userId }: Pick<User, "userId">): boolean {
  return people.some((person) => person.userId === userId);
}

export function openMembership(
  rooms: RoomRecords,
  turns: RoomTurns,
  projects: Pick<Projects, "findThread" | "findOwnThread" | "nameOf">,
): Membership {
  const membership: Membership = {
    addPerson(room, person, by) {
      if (hasPerson(room, person)) return room;
      const peopleWithNew = (current: Room) => [...current.people, { ...newMember(current), userId: person.userId }];
      const joined = rooms.change(room.roomId, (current) => ({ people: peopleWithNew(current) })) ?? room;
      return person.userId === by.userId ? membership.markRead(joined, person) : joined;
    },
    removePerson({ roomId }, userId) {
      rooms.change(roomId, ({ people, readSeqs }) => ({
        people: people.filter((person) => person.userId !== userId),
        readSeqs: { ...readSeqs, [userId]: readSeqs[userId] ?? 0 },
      }));
    },
    markRead(room, { userId }, seq = Number.POSITIVE_INFINITY) {
      const read = Math.min(seq, rooms.log(room.roomId).lastSeq);
      if (read <= (room.readSeqs[userId] ?? 0)) return room;
      return rooms.change(room.roomId, ({ readSeqs }) => ({ readSeqs: { ...readSeqs, [userId]: read } })) ?? room;
    },
    addSeat({ roomId }, taken) {
      const seenSeq = Math.max(0, rooms.log(roomId).lastSeq - TOLD_NEW_BOT);
      rooms.change(roomId, (current) => ({
        seats: [...current.seats, { ...newMember(current), ...taken, displayName: null, seenSeq }],
      }));
    },
    addMentioned(room, user, text) {
      const { projectId } = room;
      const known = room.seats.map(({ sessionId }) => sessionId);
      for (const { kind, text: token } of findRoomTokens(text)) {
        const prefix = token.toLowerCase();
        if (kind === "link" || prefix.length < MENTION_ID_MIN || known.some((id) => id.startsWith(prefix))) continue;
        const sessionId = projects.findOwnThread(projectId, user, prefix);
        if (!sessionId) continue;
        membership.addSeat(room, {
          sessionId,
          projectId,
          ownerId: user.userId,
          botName: projects.nameOf(projectId) ?? "",
        });
        known.push(sessionId);
      }
      return rooms.find(room.roomId) ?? room;
    },
    renameSeat({ roomId }, sessionId, displayName) {
      rooms.change(roomId, ({ seats }) => ({
        seats: seats.map((seat) => (seat.sessionId === sessionId ? { ...seat, displayName } : seat)),
      }));
    },
    async removeSeats({ roomId }, removed) {
      const ids = removed.map(({ sessionId }) => sessionId);
      const dismissals = ids.map((sessionId) => turns.dismiss(roomId, sessionId));
      rooms.change(roomId, ({ seats }) => ({ seats: seats.filter(({ sessionId }) => !ids.includes(sessionId)) }));
      await Promise.all(dismissals);
    },
    async removeUser(room, userId) {
      const wasIn = hasPerson(room, { userId }) || userId in room.readSeqs;
      membership.removePerson(room, userId);
      rooms.change(room.roomId, ({ readSeqs: { [userId]: _, ...readSeqs } }) => ({
        readSeqs: { ...readSeqs, ...(wasIn && { [FORMER_MEMBER]: 0 }) },
      }));
      const seats = room.seats.filter(({ ownerId }) => ownerId === userId);
      await membership.removeSeats(room, seats);
    },
    canPromptAll({ seats }, project, user) {
      const role = accountsOf(user).find(({ ownerId }) => ownerId === project.ownerId)?.role;
      const owners = seats.flatMap(({ sessionId }) => projects.findThread(sessionId)?.ownerId ?? []);
      return role !== "member" || owners.every((ownerId) => ownerId === user.userId);
    },
  };
  return membership;
}

/**
 * Returns the id and the join time of a new member. The time is later than that of every other member, even within one
 * millisecond, because the order decides which bot leads.
 */
function newMember({ people, seats }: Room): { readonly memberId: string; readonly joinedAt: string } {
  const latest = Math.max(0, ...[...people, ...seats].map(({ joinedAt }) => Date.parse(joinedAt)));
  return { memberId: crypto.randomUUID(), joinedAt: new Date(Math.max(Date.now(), latest + 1)).toISOString() };
}
