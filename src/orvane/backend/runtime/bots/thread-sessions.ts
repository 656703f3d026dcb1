import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { statusOf } from "@shared/errors/status";
import { HINT_SEPARATOR, turnErrorHint } from "@/lib/turn-errors/turn-error-text";
import { markSessionFresh } from "@/orvane/sdk/platform/fresh-sessions";
import { cloudApi } from "../../platform/cloud-api";
import { undefinedIfNotFound } from "../../platform/not-found";
import type { Attempt } from "../../router/attempts";
import { HttpError } from "../../router/responses";
import { saveBootCache } from "./boot-cache";
import { notifySessionsLoaded, notifyThreadRemoved } from "./bot-events";
import { type BotRecord, botIdOf } from "./bot-record";
import { type CloudSession, firstValidTime, readSession, readSessions } from "./platform-records";
import { refreshBotAgent } from "./refresh-agent";
import { CLOUD_ROOM_KEY, isRoomSeat, markRoomSeatSessions, newestThreadId } from "./registry";
import { rescueUnsentText } from "./rescue-text";
import { withAgentTitles } from "./thread-titles";
import { claimWarmSession } from "./warm-sessions";

/** The timeout for creating a session, which may have to wait for a computer. */
const CREATION_TIMEOUT = { timeoutMs: 120_000 };

/**
 * The metadata key that marks a session as a room seat: one in which a bot works for a room thread. The value is the id
 * of that thread.
 */
const ROOM_THREAD_KEY = "room_thread";

/** The metadata key for the id of the attempt that created a session. A retry finds the session by it. */
const ATTEMPT_KEY = "attempt";

/** Reloads the bot's sessions from the platform. On failure it throws and keeps the known sessions. */
export async function reloadBotSessions(bot: BotRecord): Promise<void> {
  const listed = await bot.sessionList.fetchWithEdits(() => listBotSessions(botIdOf(bot)));
  if (!listed) return;
  const ids = new Set(listed.map(({ session_id: id }) => id));
  const deletedElsewhere = bot.sessions.filter(({ session_id: id }) => !ids.has(id));
  const openId = bot.activeThreadId;
  setSessions(bot, withAgentTitles(listed));
  for (const { session_id: id } of deletedElsewhere) {
    if (id === openId) rescueUnsentText(bot, id);
    clearThreadState(bot, id);
  }
  notifySessionsLoaded(bot);
}

/** A project's sessions without the hidden system ones, newest first. */
export async function listBotSessions(projectId: string): Promise<readonly CloudSession[]> {
  const sessions = readSessions(await cloudApi.get(`/projects/${projectId}/sessions`));
  // Another device or the relay may have created a seat for a room that this page does not know yet.
  const seats = sessions.filter((session) => roomThreadOf(session) !== undefined);
  markRoomSeatSessions(seats.map(({ session_id: id }) => id));
  return newestFirst(sessions.filter(({ origin }) => origin !== "system"));
}

/** The id of the room thread that a session was created for, if it is a seat. */
export function roomThreadOf({ metadata }: CloudSession): string | undefined {
  const threadId = metadata?.[ROOM_THREAD_KEY];
  return typeof threadId === "string" ? threadId : undefined;
}

/** Bumps the thread's `updated_at` locally, which moves it to the top of the list. */
export function touchThreadSession(bot: BotRecord, threadId: string): void {
  updateSessionLocally(bot, threadId, { updated_at: new Date().toISOString() });
}

/** Changes a thread's session locally. The next reload of the sessions overwrites the change. */
export function updateSessionLocally(bot: BotRecord, threadId: string, patch: Partial<CloudSession>): void {
  setSessions(bot, withSessionChanges(bot.sessions, threadId, patch));
}

/**
 * Creates the session for a new thread, claiming a warm session if possible. A thread with a title never uses a warm
 * session. An attempt creates only one session per bot, even if the response to an earlier request was lost.
 */
export async function createThreadSession(bot: BotRecord, title = "", attempt?: Attempt): Promise<CloudSession> {
  const name = title.trim();
  const createSession = async () => {
    const prepared = name ? null : await claimWarmSession(bot, bot.agent?.name);
    return prepared ?? createNamedSession(bot, name, attempt && attemptMetadata(attempt));
  };
  return attempt ? createSessionOnce(bot, attempt, createSession) : createSession();
}

/**
 * Creates the thread in which a bot takes part in a cloud room. It is listed, but does not become the bot's active
 * thread.
 */
export function createCloudRoomThread(
  bot: BotRecord,
  name: string,
  roomId: string,
  attempt: Attempt,
): Promise<CloudSession> {
  const metadata = { ...attemptMetadata(attempt), [CLOUD_ROOM_KEY]: roomId };
  return createSessionOnce(bot, attempt, async () => ({
    ...(await createNamedSession(bot, name, metadata)),
    metadata,
  }));
}

/**
 * Runs `create`, which must create a session with the metadata of `attemptMetadata`. If an earlier request of the
 * attempt has created it, returns that session.
 */
export function createSessionOnce(
  bot: BotRecord,
  attempt: Attempt,
  create: () => Promise<CloudSession>,
): Promise<CloudSession> {
  return attempt.create(`session of ${botIdOf(bot)}`, create, async () => {
    const sessions = await listBotSessions(botIdOf(bot));
    const isUnused = ({ session_id: id }: CloudSession) => !bot.messages.get(id)?.length;
    return sessions.find((session) => session.metadata?.[ATTEMPT_KEY] === attempt.id && isUnused(session));
  });
}

export function attemptMetadata({ id }: Attempt): Readonly<Record<string, string>> {
  return { [ATTEMPT_KEY]: id };
}

async function createNamedSession(bot: BotRecord, name: string, metadata?: object): Promise<CloudSession> {
  const session = { ...(name && { name }), ...(metadata && { metadata }) };
  const agentName = bot.agent?.name;
  try {
    return await postSession(bot, { ...session, ...(agentName && { agent_name: agentName }) });
  } catch (error) {
    const isUndeclared = error instanceof Error && /not declared/i.test(error.message);
    if (!isUndeclared || !bot.agent || !agentName) throw error;
    const { name: botName } = bot.project;
    console.info(`[orvane bots] ${botName}: agent "${agentName}" is not declared — using the project default`);
    bot.agent = { ...bot.agent, name: "" };
    return postSession(bot, session);
  }
}

/** Creates the session in which a bot works for a room thread. It is hidden from the bot's thread list. */
export async function createRoomSeat(bot: BotRecord, name: string, roomThreadId: string): Promise<CloudSession> {
  const session = await createNamedSession(bot, name, { [ROOM_THREAD_KEY]: roomThreadId });
  const { session_id: id } = session;
  markRoomSeatSessions([id]);
  editSessions(bot, (sessions) => [session, ...sessions.filter((other) => other.session_id !== id)]);
  bot.messages.set(id, []);
  bot.readAt.set(id, session.updated_at ?? "");
  return session;
}

/** Creates a thread and makes it the bot's active thread. */
export async function createActiveThread(bot: BotRecord, title?: string, attempt?: Attempt): Promise<CloudSession> {
  // The thread starts with the bot's default model, which may have changed on another device.
  refreshBotAgent(bot).catch(ignored("it then starts with the one that is known here"));
  const session = await createThreadSession(bot, title, attempt).catch(explainMissingCredits);
  addThreadSession(bot, session);
  bot.activeThreadId = session.session_id;
  await saveBootCache(); // otherwise the next start-up would open another thread and hide this one's draft
  return session;
}

/** Rethrows the error. If credits are missing, adds how to get some, as below a message that was not answered. */
function explainMissingCredits(error: unknown): never {
  const status = statusOf(error);
  throw status === 402 ? new HttpError(reasonOf(error) + HINT_SEPARATOR + turnErrorHint(`${status}`), status) : error;
}

/** Adds a session from `createThreadSession` to the bot's thread list. */
export function addThreadSession(bot: BotRecord, session: CloudSession): void {
  const { session_id: id } = session;
  editSessions(bot, (sessions) =>
    sessions.some((other) => other.session_id === id) ? sessions : newestFirst([session, ...sessions]),
  );
  bot.messages.set(id, []);
  bot.readAt.set(id, session.updated_at ?? "");
}

export async function renameThreadSession(bot: BotRecord, threadId: string, name: string): Promise<void> {
  await cloudApi.patch(sessionPath(bot, threadId), { name });
  editSessions(bot, (sessions) => withSessionChanges(sessions, threadId, { custom_name: name }));
}

/**
 * Deletes the session of a room seat. If the platform rejects that, the session is only removed locally, because
 * nothing shows it.
 */
export async function deleteRoomSeat(bot: BotRecord, sessionId: string): Promise<void> {
  await cloudApi.delete(sessionPath(bot, sessionId)).catch(ignored("nothing shows the session any more"));
  editSessions(bot, (sessions) => sessions.filter(({ session_id: id }) => id !== sessionId));
  clearThreadState(bot, sessionId);
}

/** Deletes a thread on the platform, then locally. A 404 counts as success. */
export async function deleteThreadSession(bot: BotRecord, threadId: string): Promise<void> {
  await undefinedIfNotFound(cloudApi.delete(sessionPath(bot, threadId)));
  editSessions(bot, (sessions) => sessions.filter(({ session_id: id }) => id !== threadId));
  clearThreadState(bot, threadId);
  await saveBootCache(); // otherwise the next start-up would show the thread again
}

function clearThreadState(bot: BotRecord, threadId: string): void {
  const collections = [bot.messages, bot.live, bot.busy, bot.waiting, bot.usage, bot.readAt, bot.unreadable];
  for (const held of collections) held.delete(threadId);
  notifyThreadRemoved(bot, threadId);
}

async function postSession(bot: BotRecord, body: object): Promise<CloudSession> {
  const response = await cloudApi.post(`/projects/${botIdOf(bot)}/sessions`, body, CREATION_TIMEOUT);
  const session = readSession(response);
  if (!session) throw new HttpError("Orvane answered without the new thread", 502);
  markSessionFresh(session.session_id);
  return session;
}

function withSessionChanges(
  sessions: readonly CloudSession[],
  threadId: string,
  changes: Partial<CloudSession>,
): readonly CloudSession[] {
  return sessions.map((session) => (session.session_id === threadId ? { ...session, ...changes } : session));
}

/** Applies an edit that the platform has accepted, and remembers it so that stale lists do not undo it. */
function editSessions(bot: BotRecord, edit: (sessions: readonly CloudSession[]) => readonly CloudSession[]): void {
  bot.sessionList.recordEdit(edit);
  setSessions(bot, edit(bot.sessions));
}

/** Sets the sessions. If the active thread is no longer among them, the newest thread becomes active. */
function setSessions(bot: BotRecord, sessions: readonly CloudSession[]): void {
  bot.sessions = newestFirst(sessions);
  const isOpen = sessions.some(({ session_id: id }) => id === bot.activeThreadId && !isRoomSeat(id));
  if (!isOpen) bot.activeThreadId = newestThreadId(bot);
}

function newestFirst(sessions: readonly CloudSession[]): readonly CloudSession[] {
  return sessions
    .map((session) => ({ session, changedAt: firstValidTime(session.updated_at, session.created_at) ?? 0 }))
    .sort((one, other) => other.changedAt - one.changedAt)
    .map(({ session }) => session);
}

function sessionPath(bot: BotRecord, threadId: string): string {
  return `/projects/${botIdOf(bot)}/sessions/${threadId}`;
}
