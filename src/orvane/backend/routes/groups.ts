import { z } from "zod";
import type { Group } from "@/lib/records/group";
import { cloudRoomsEnabled, OLDER_ROOM_NOTICE } from "@/lib/rooms/cloud-rooms-switch";
import { nonEmptyText, optionalFlag, optionalText } from "../platform/lenient-fields";
import { HttpError, jsonResponse } from "../router/responses";
import { type RouteHandler, registerDelete, registerGet, registerPatch, registerPost } from "../router/router";
import { ensureBotsLoaded } from "../runtime/bots/load-bots";
import { findBot } from "../runtime/bots/registry";
import {
  addRoom,
  changeRoom,
  changeRoomThread,
  mergeOtherWindowsChanges,
  requireRoom,
} from "../runtime/group-chats/group-chat-list";
import {
  activeRoomThread,
  createRoom,
  newRoomThread,
  responderSchema,
} from "../runtime/group-chats/group-chat-records";
import {
  deleteGroupChat,
  deleteGroupChatThread,
  loadGroup,
  renameGroupChat,
  serializeAllRooms,
} from "../runtime/group-chats/manage-group-chats";
import { emitGroupFrame, emitTranscript, markRoomRead, serializeGroup } from "../runtime/group-chats/publish";
import { refreshRoomRuns } from "../runtime/group-chats/relay-runs";
import { sendToGroupChat } from "../runtime/group-chats/send-to-group-chat";
import { startGroupChats } from "../runtime/group-chats/start-group-chats";
import { stopGroupChat } from "../runtime/group-chats/stop-group-chat";
import { emitTeamsFrame } from "../runtime/teams/teams";
import { pullClientState } from "../sync/page-sync";

const settings = z.object({ bulletin: optionalText, defaultResponder: responderSchema.optional().catch(undefined) });
const roomPatch = settings.extend({
  name: optionalText,
  memberIds: z
    .array(z.unknown())
    .transform((ids) => ids.filter((id) => typeof id === "string"))
    .optional()
    .catch(undefined),
  section: optionalText,
  unread: optionalFlag,
  pinnedMessageId: nonEmptyText,
  bulletinBefore: optionalText,
});
const newRoom = roomPatch.extend({ setup: settings.optional().catch(undefined) });
const newMessage = z.object({
  text: z.string().catch(""),
  threadId: nonEmptyText,
  sendId: optionalText,
  replyToId: optionalText,
});

/** Routes for group chats. The URL paths call their threads "tasks". */
export function registerGroupRoutes(): void {
  startGroupChats();
  let hasReadRuns = false;

  registerGet("/api/groups", async () => {
    await ensureBotsLoaded();
    if (!hasReadRuns) void refreshRoomRuns();
    hasReadRuns = true;
    return jsonResponse({ groups: serializeAllRooms() });
  });

  registerPost(
    "/api/groups",
    rejectWhileReadOnly(async ({ body }) => {
      await ensureBotsLoaded();
      const { name = "", memberIds = [], section, setup } = newRoom.parse(await body());
      const members = memberIds.filter(findBot);
      if (members.length === 0) throw new HttpError("Pick at least one bot for the room");
      const room = createRoom({ name, memberIds: members, section: section?.trim(), ...setup, isSetUp: !!setup });
      addRoom(room);
      emitGroupFrame(room.id);
      if (room.section) emitTeamsFrame();
      return jsonResponse({ group: await loadGroup(room.id) }, 201);
    }),
  );

  registerGet("/api/groups/:id", async ({ params }) => {
    await ensureBotsLoaded();
    const { threadId, relay } = activeRoomThread(requireRoom(params.id));
    if (relay === "server") await refreshRoomRuns([threadId]);
    return groupResponse(await loadGroup(params.id));
  });

  registerPatch(
    "/api/groups/:id",
    rejectWhileReadOnly(async ({ params, body }) => {
      await ensureBotsLoaded();
      const fields = await body();
      const { name, memberIds, section, unread, pinnedMessageId, bulletinBefore, ...changes } = roomPatch.parse(fields);
      mergeOtherWindowsChanges();
      if (bulletinBefore !== undefined) await pullClientState(); // another device may have changed the instructions
      const room = requireRoom(params.id);
      if (bulletinBefore !== undefined && ![bulletinBefore, changes.bulletin].includes(room.bulletin)) {
        throw new HttpError(
          "The instructions have been changed elsewhere. Your text is kept: open them to save it.",
          409,
        );
      }
      if (name?.trim()) renameGroupChat(room, name.trim());
      changeRoom(room.id, {
        ...withoutUndefinedFields(changes),
        ...(memberIds && { memberIds: [...new Set(memberIds.filter(findBot))] }),
        ...("section" in fields && { section: section?.trim() || undefined }),
        ...(unread === false && { unread }),
      });
      if ("pinnedMessageId" in fields) changeRoomThread(activeRoomThread(room).threadId, () => ({ pinnedMessageId }));
      if ("section" in fields) emitTeamsFrame();
      return changedGroupResponse(room.id);
    }),
  );

  registerDelete("/api/groups/:id", async ({ params }) => {
    await deleteGroupChat(params.id);
    return jsonResponse({ ok: true });
  });

  registerPost("/api/groups/:id/read", ({ params }) => {
    markRoomRead(requireRoom(params.id));
    return groupResponse(serializeGroup(requireRoom(params.id)));
  });

  registerPatch(
    "/api/groups/:id/setup",
    rejectWhileReadOnly(async ({ params, body }) => {
      const { id } = requireRoom(params.id);
      const fields = await body();
      const isSkipped = fields.action === "skip";
      const done = isSkipped
        ? { setupSkippedAt: Date.now() }
        : { ...withoutUndefinedFields(settings.parse(fields)), setupCompletedAt: Date.now() };
      changeRoom(id, done);
      return changedGroupResponse(id);
    }),
  );

  registerPost(
    "/api/groups/:id/messages",
    rejectWhileReadOnly(async ({ params, body }) => {
      await ensureBotsLoaded();
      const { threadId, ...message } = newMessage.parse(await body());
      if (!message.text.trim()) throw new HttpError("Say something first");
      const room = requireRoom(params.id);
      const thread = threadId ? requireThread(room.id, threadId) : activeRoomThread(room);
      return jsonResponse(await sendToGroupChat(room, thread, message));
    }),
  );

  registerPost("/api/groups/:id/interrupt", async ({ params }) => {
    const { unsent, failure } = await stopGroupChat(params.id);
    return jsonResponse({
      ok: failure === undefined,
      failure,
      unsent: unsent.map(({ threadId, message: { text, replyToId } }) => ({ threadId, text, replyToId })),
    });
  });

  registerPost(
    "/api/groups/:id/tasks",
    rejectWhileReadOnly(async ({ params }) => {
      const { id, threads } = requireRoom(params.id);
      const thread = newRoomThread(id);
      changeRoom(id, { threads: [thread, ...threads], threadId: thread.threadId });
      emitTranscript(thread.threadId);
      return groupResponse(await loadGroup(id));
    }),
  );

  registerPost("/api/groups/:id/tasks/:threadId", async ({ params }) => {
    await ensureBotsLoaded();
    const { threadId, relay } = requireThread(params.id, params.threadId);
    changeRoom(params.id, { threadId });
    emitTranscript(threadId); // otherwise, the page would show the previous thread's messages until the replies load
    if (relay === "server") void refreshRoomRuns([threadId]);
    return groupResponse(await loadGroup(params.id));
  });

  registerPatch(
    "/api/groups/:id/tasks/:threadId",
    rejectWhileReadOnly(async ({ params, body }) => {
      const { threadId } = requireThread(params.id, params.threadId);
      const fields = await body();
      const { title, pinnedMessageId } = z.object({ title: optionalText, pinnedMessageId: nonEmptyText }).parse(fields);
      changeRoomThread(threadId, () => ({
        ...(title?.trim() && { title: title.trim() }),
        ...("pinnedMessageId" in fields && { pinnedMessageId }),
      }));
      return changedGroupResponse(params.id);
    }),
  );

  registerDelete(
    "/api/groups/:id/tasks/:threadId",
    rejectWhileReadOnly(async ({ params }) => {
      const { threadId } = requireThread(params.id, params.threadId);
      await deleteGroupChatThread(params.id, threadId);
      return groupResponse(await loadGroup(params.id));
    }),
  );

  // Group chats have no message queue. These routes exist because the composer treats group chats and bots alike.
  const emptyQueueResponse = () => jsonResponse({ ok: true });
  registerDelete("/api/groups/:id/queue/:queueId", emptyQueueResponse);
  registerPost("/api/groups/:id/queue/:queueId/steer", emptyQueueResponse);
}

/**
 * Wraps a handler that changes a group chat. It responds with an error while `cloudRoomsEnabled` is true, because group
 * chats can then only be read and deleted.
 */
function rejectWhileReadOnly<Param extends string>(handler: RouteHandler<Param>): RouteHandler<Param> {
  return (context) => {
    if (cloudRoomsEnabled()) throw new HttpError(OLDER_ROOM_NOTICE, 409);
    return handler(context);
  };
}

function requireThread(roomId: string, threadId: string) {
  const thread = requireRoom(roomId).threads.find((candidate) => candidate.threadId === threadId);
  if (!thread) throw new HttpError("No such room thread", 404);
  return thread;
}

function changedGroupResponse(roomId: string): Response {
  emitGroupFrame(roomId);
  return groupResponse(serializeGroup(requireRoom(roomId)));
}

function groupResponse(group: Group): Response {
  return jsonResponse({ group });
}

function withoutUndefinedFields<Fields extends object>(fields: Fields): Partial<Fields> {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Partial<Fields>;
}
