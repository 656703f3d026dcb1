import { type CloudRoomMember, type RoomPerson, roomPersonSchema } from "@shared/rooms/cloud-rooms";
import { useCallback, useMemo } from "react";
import { z } from "zod";
import { type Loading, useLoading } from "@/lib/loading/use-loading";
import { currentIdentity } from "@/lib/session/identity";
import { threadTitle } from "@/lib/threads/thread-title";
import { useDerived } from "@/store/use-derived";
import { ROOM_LIST_POLL_MS } from "../client/polling";
import { fetchCloudRoomsApi } from "../client/request";
import type { MentionTarget } from "../room-text/link-mentions";
import { buildMentionTargets, type Mentionables } from "./mention-targets";
import { type RoomBot, useRoomBots } from "./room-bots";

/** The people and bots in a room, and everyone that its messages can mention. */
export interface RoomParticipants extends Mentionables {
  /** The state of `people`, which is empty until loaded. */
  readonly loadingPeople: Pick<Loading<readonly RoomPerson[]>, "loaded" | "reload">;
  /** The user's bots. */
  readonly bots: readonly RoomBot[];
  readonly targets: readonly MentionTarget[];
  /** The user's bot that owns a session. */
  readonly botOf: (sessionId: string | null | undefined) => RoomBot | undefined;
}

const MAX_THREADS = 50;
const NOBODY: readonly CloudRoomMember[] = [];
const NO_PEOPLE: readonly RoomPerson[] = [];
const peopleResponse = z.object({ people: z.array(roomPersonSchema) });

/**
 * Returns a room's participants. The result is memoised, so `members` must keep its object identity while nothing
 * changes.
 */
export function useRoomParticipants(projectId: string, members = NOBODY): RoomParticipants {
  const userId = currentIdentity()?.userId ?? "";
  const bots = useRoomBots();
  const load = useCallback(() => loadPeople(projectId), [projectId]);
  const { loaded, reload } = useLoading(load, { pollMs: ROOM_LIST_POLL_MS });
  const threads = useDerived((state) => {
    const tasks = state.bots.find(({ id }) => id === projectId)?.tasks ?? [];
    const own = tasks.filter(({ ownership }) => ownership !== "automated").slice(0, MAX_THREADS);
    return own.map((task) => ({ id: task.threadId, title: threadTitle(task) }));
  });
  return useMemo(() => {
    const mentionables = { userId, members, people: loaded.value ?? NO_PEOPLE, threads };
    const targets = buildMentionTargets(mentionables);
    const botOf: RoomParticipants["botOf"] = (sessionId) => {
      const owner = sessionId && members.find(({ session_id }) => session_id === sessionId)?.project_id;
      return owner ? bots.find(({ id }) => id === owner) : undefined;
    };
    return { ...mentionables, loadingPeople: { loaded, reload }, bots, targets, botOf };
  }, [userId, members, loaded, reload, threads, bots]);
}

/** The people who may join the bot's rooms. */
async function loadPeople(projectId: string): Promise<readonly RoomPerson[]> {
  return peopleResponse.parse(await fetchCloudRoomsApi(`/${encodeURIComponent(projectId)}/people`)).people;
}
