import { noteFreshSession } from "@/orvane/sdk/platform/fresh-sessions";
import { cloudApi } from "../../platform/cloud-api";
import { HttpError } from "../../router/responses";
import { notifySessionsLoaded, notifyThreadRemoved } from "./announce";
import { saveBootCache } from "./boot-cache";
import { type BotRecord, botIdOf } from "./bot-record";
import { type CloudSession, readSession, readSessions, timeOf } from "./platform-records";
import { isRoomSeat, newestThreadId } from "./registry";
import { withFoundTitles } from "./thread-titles";
import { claimWarmSession } from "./warm-sessions";

/** A new session may have to wait for a computer. */
const CREATION_LASTS = { timeoutMs: 120_000 };

/** Reads the bot's threads from the platform. While they cannot be read, those known so far stay. */
export async function reloadBotSessions(bot: BotRecord): Promise<void> {
  const listed = await bot.sessionList.read(() => listBotSessions(botIdOf(bot)));
  if (!listed) return;
  const ids = new Set(listed.map(({ session_id: id }) => id));
  const deletedElsewhere = bot.sessions.filter(({ session_id: id }) => !ids.has(id));
  setSessions(bot, withFoundTitles(listed));
  for (const { session_id: id } of deletedElsewhere) forgetThread(bot, id);
  notifySessionsLoaded(bot);
}

/** The sessions of a project that a person may know of, newest first. */
export async function listBotSessions(projectId: string): Promise<readonly CloudSession[]> {
  const sessions = readSessions(await cloudApi.get(`/projects/${projectId}/sessions`));
  return newestFirst(sessions.filter(({ origin }) => origin !== "system"));
}

/** Moves the thread to the top of the list, since something is about to happen in it. */
export function touchThreadSession(bot: BotRecord, threadId: string): void {
  noteSession(bot, threadId, { updated_at: new Date().toISOString() });
}

/** Takes over news of a thread's session, until the platform lists it again. */
export function noteSession(bot: BotRecord, threadId: string, news: Partial<CloudSession>): void {
  setSessions(bot, changed(bot.sessions, threadId, news));
}

/** Makes a session for a new thread. With a title of its own it never takes a prepared one. */
export async function createThreadSession(bot: BotRecord, title = ""): Promise<CloudSession> {
  const name = title.trim();
  const agentName = bot.agent?.name;
  const prepared = name ? null : await claimWarmSession(bot, agentName);
  if (prepared) return prepared;
  try {
    return await postSession(bot, { ...(name && { name }), ...(agentName && { agent_name: agentName }) });
  } catch (problem) {
    const isUndeclared = problem instanceof Error && /not declared/i.test(problem.message);
    if (!isUndeclared || !bot.agent || !agentName) throw problem;
    const { name: botName } = bot.project;
    console.info(`[orvane bots] ${botName}: agent "${agentName}" is not declared — using the project default`);
    bot.agent = { ...bot.agent, name: "" };
    return postSession(bot, name ? { name } : {});
  }
}

/** Makes a thread and lets the bot go on in it. */
export async function createActiveThread(bot: BotRecord, title?: string): Promise<CloudSession> {
  const session = await createThreadSession(bot, title);
  const { session_id: id } = session;
  editSessions(bot, (sessions) =>
    sessions.some((other) => other.session_id === id) ? sessions : newestFirst([session, ...sessions]),
  );
  bot.messages.set(id, []);
  bot.readAt.set(id, session.updated_at ?? "");
  await saveBootCache(); // or the next start would open another thread, away from what was typed into this one
  bot.activeThreadId = id;
  return session;
}

export async function renameThreadSession(bot: BotRecord, threadId: string, name: string): Promise<void> {
  await cloudApi.patch(sessionPath(bot, threadId), { name });
  editSessions(bot, (sessions) => changed(sessions, threadId, { custom_name: name }));
}

/** Deletes a thread on the platform, and here once that is done. One that is gone already counts as deleted. */
export async function deleteThreadSession(bot: BotRecord, threadId: string): Promise<void> {
  await cloudApi.delete(sessionPath(bot, threadId)).catch((problem) => {
    if (!(problem instanceof HttpError && problem.status === 404)) throw problem;
  });
  editSessions(bot, (sessions) => sessions.filter(({ session_id: id }) => id !== threadId));
  forgetThread(bot, threadId);
  await saveBootCache(); // or the next start would show it again
}

function forgetThread(bot: BotRecord, threadId: string): void {
  const forgotten = [bot.messages, bot.live, bot.busy, bot.waiting, bot.usage, bot.readAt, bot.unreadable];
  for (const held of forgotten) held.delete(threadId);
  notifyThreadRemoved(bot, threadId);
}

async function postSession(bot: BotRecord, body: object): Promise<CloudSession> {
  const answer = await cloudApi.post(`/projects/${botIdOf(bot)}/sessions`, body, CREATION_LASTS);
  const session = readSession(answer);
  if (!session) throw new HttpError("Orvane answered without the new thread", 502);
  noteFreshSession(session.session_id);
  return session;
}

function changed(
  sessions: readonly CloudSession[],
  threadId: string,
  changes: Partial<CloudSession>,
): readonly CloudSession[] {
  return sessions.map((session) => (session.session_id === threadId ? { ...session, ...changes } : session));
}

/** Makes a change that the platform has accepted, though its lists may lag behind. */
function editSessions(bot: BotRecord, edit: (sessions: readonly CloudSession[]) => readonly CloudSession[]): void {
  bot.sessionList.noteEdit(edit);
  setSessions(bot, edit(bot.sessions));
}

/** A bot goes on in its newest thread when the one it was in is gone. */
function setSessions(bot: BotRecord, sessions: readonly CloudSession[]): void {
  bot.sessions = newestFirst(sessions);
  const isOpen = sessions.some(({ session_id: id }) => id === bot.activeThreadId && !isRoomSeat(id));
  if (!isOpen) bot.activeThreadId = newestThreadId(bot);
}

function newestFirst(sessions: readonly CloudSession[]): readonly CloudSession[] {
  return sessions
    .map((session) => ({ session, changedAt: timeOf(session.updated_at, session.created_at) ?? 0 }))
    .sort((one, other) => other.changedAt - one.changedAt)
    .map(({ session }) => session);
}

function sessionPath(bot: BotRecord, threadId: string): string {
  return `/projects/${botIdOf(bot)}/sessions/${threadId}`;
}
