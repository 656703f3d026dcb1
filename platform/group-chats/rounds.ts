import { reasonOf } from "@shared/errors/reason";
import { linkedFiles } from "@shared/rooms/linked-files";
import { mentionedInReply } from "@shared/rooms/mentions";
import { buildRoomNote, handOffRequest, newestMissedLines } from "@shared/rooms/room-note";
import {
  handOffsUsedUpNotice,
  lostTurnNotice,
  type RoomTurn,
  RoundQueue,
  type RoundState,
  runRound,
} from "@shared/rooms/round";
import type { RuntimeMessage } from "@shared/runtime/messages";
import type { User, Users } from "../accounts/users";
import type { Agents } from "../agent/agents";
import { shownTexts } from "../agent/shown-texts";
import type { RoomSeats } from "../projects/room-seats";
import type { OpenCollection } from "../records/collection";
import { awaitReply, LONGEST_TURN_MS } from "./await-reply";
import { openRoundRecords, type RoundLine, type RoundMember, type RoundThread } from "./round-records";

/** A room's message and the bots that will respond to it. */
export interface RoundRequest extends Pick<RoundThread, "threadId" | "room" | "members"> {
  readonly message: RoundLine;
  /** The ids of the bots that respond, in order. */
  readonly responders: readonly string[];
  /** The ids of the bots' sessions that the caller knows, by bot id. */
  readonly seats: Readonly<Record<string, string>>;
  /** The conversation so far. It replaces the stored messages of the thread. */
  readonly seed?: readonly RoundLine[];
  /** The time of the newest message of `seed` that each bot has seen, by bot id. */
  readonly seenUpTo?: Readonly<Record<string, number>>;
}

/**
 * Runs the rounds of rooms: a message's responders take turns in their own sessions and hand over by mention. Every
 * turn ends in a reply or a notice, also if the platform restarts.
 */
export interface RoomRounds {
  find(ownerId: string, threadId: string): RoundThread | undefined;
  /**
   * Starts the round that answers a message, unless the message was already accepted. Resolves once the first turn has
   * begun.
   */
  start(user: User, request: RoundRequest): Promise<RoundThread>;
  /** Ends the thread's round and the turn of the bot that is speaking. */
  interrupt(user: User, threadId: string): Promise<RoundThread | undefined>;
  canUseBot(user: User, botId: string): boolean;
  /** Stops all rounds but keeps their state, so that the next start can report what was not answered. */
  close(): void;
}

export function openRoomRounds(
  records: OpenCollection,
  users: Pick<Users, "byId">,
  seats: RoomSeats,
  agents: Pick<Agents, "promptAndWait" | "abort">,
  longestTurnMs = LONGEST_TURN_MS,
): RoomRounds {
  const threads = openRoundRecords(records);
  const queues = new Map<string, RoundQueue>();
  let isClosed = false;
  for (const thread of threads.all()) closeInterrupted(thread);

  return {
    find: threads.find,
    async start(user, request) {
      const known = threads.find(user.userId, request.threadId) ?? newThread(user, request);
      if (known.takenIds.includes(request.message.id)) return known;
      const { threadId, room, members, message, responders, seed } = request;
      // Ignore sessions of other users, because stopping the round would stop their turns too.
      const ownSeats = Object.fromEntries(
        Object.entries(request.seats).filter(([botId, seat]) => seats.isOwnSession(user, botId, seat)),
      );
      const responding = members.filter(({ id }) => responders.includes(id));
      const thread = threads.put({
        ...known,
        threadId,
        room,
        members,
        seats: { ...known.seats, ...ownSeats },
        ...(seed && { lines: [...seed], seen: countSeenLines(seed, request.seenUpTo), dropped: 0 }),
        takenIds: [...known.takenIds, message.id],
        queued: responding.map(({ id }) => id),
      });
      const started = threads.change(thread, ({ lines }) => ({
        lines: [...lines, { ...message, to: [...responders] }],
      }));
      // Open all seats now, so that their computers start at once and the caller can follow each of them from the
      // beginning.
      for (const member of responding) openSeat(user, started, member);
      queueOf(thread)
        .start((state) => runThread(started, message, membersInOrder(responding, responders), state))
        .catch((error) => console.error(`[rooms] The round of ${threadId} crashed:`, error));
      await new Promise((resolve) => setImmediate(resolve));
      return threads.find(user.userId, threadId) ?? started;
    },
    async interrupt(user, threadId) {
      const thread = threads.find(user.userId, threadId);
      if (!thread) return undefined;
      queueOf(thread).stop();
      const { speaking } = thread;
      const stopped = threads.change(thread, () => ({ speaking: null, queued: [] }));
      const conversationId = speaking && seats.conversationOf(thread.seats[speaking.botId] ?? "");
      if (conversationId) await agents.abort(conversationId);
      return threads.find(user.userId, threadId) ?? stopped; // a new message may have started the next round meanwhile
    },
    canUseBot: seats.canUseBot,
    close() {
      isClosed = true;
      for (const queue of queues.values()) queue.stop();
    },
  };

  function newThread({ userId }: User, { threadId, room, members }: RoundRequest): RoundThread {
    return {
      ownerId: userId,
      threadId,
      room,
      members,
      seats: {},
      lines: [],
      seen: {},
      dropped: 0,
      catchUpFor: [],
      notices: [],
      speaking: null,
      queued: [],
      takenIds: [],
    };
  }

  function queueOf({ ownerId, threadId }: RoundThread): RoundQueue {
    const key = `${ownerId}/${threadId}`;
    const queue = queues.get(key) ?? new RoundQueue();
    queues.set(key, queue);
    return queue;
  }

  async function runThread(
    thread: RoundThread,
    message: RoundLine,
    responders: readonly RoundMember[],
    state: RoundState,
  ): Promise<void> {
    const user = users.byId(thread.ownerId);
    const current = () => threads.find(thread.ownerId, thread.threadId) ?? thread;
    const lost: RoundMember[] = [];
    if (user) {
      const left = await runRound<RoundMember>({
        turns: responders.map((member) => ({ member })),
        members: () => current().members.filter(({ id }) => seats.canUseBot(user, id)),
        isOver: () => state.isOver,
        async takeTurn(turn, next) {
          const reply = await takeTurn(user, current(), { turn, message, next, state });
          if (state.isOver && !current().speaking?.isAsked) lost.push(turn.member);
          return reply;
        },
        onHandOffsUsedUp: (_, to) => addNotice(thread, handOffsUsedUpNotice(to), to.id),
      });
      lost.push(...left.map(({ member }) => member));
    }
    // If this round was ended early, `queued` may already contain the bots of the next round.
    if (!state.isOver) threads.change(thread, () => ({ speaking: null, queued: [] }));
    else if (!isClosed) threads.change(thread, () => ({ speaking: null }));
    if (state.signal.aborted) return;
    // Bots that respond to the newer message need no notice: they see this message too.
    for (const member of lost.filter(({ id }) => !current().queued.includes(id))) {
      const text = lostTurnNotice(member);
      // One notice is enough for several messages in a row.
      const isNamed = current().notices.some(
        (notice) => notice.botId === member.id && notice.text === text && notice.at >= message.at,
      );
      if (!isNamed) addNotice(thread, text, member.id);
    }
  }

  interface TurnRequest {
    readonly turn: RoomTurn<RoundMember>;
    readonly message: RoundLine;
    readonly next: readonly RoomTurn<RoundMember>[];
    readonly state: RoundState;
  }

  async function takeTurn(user: User, thread: RoundThread, request: TurnRequest): Promise<string | undefined> {
    const { turn, next, state } = request;
    const { member } = turn;
    // Read the stored queue each time, because a newer message of the user replaces it.
    const queue = () => threads.find(thread.ownerId, thread.threadId)?.queued ?? [];
    const speaking = { botId: member.id, since: Date.now(), isAsked: false };
    threads.change(thread, () => ({ speaking, queued: next.map((waiting) => waiting.member.id) }));
    try {
      return await awaitReply(promptBot(user, thread, request), {
        stopped: state.signal,
        longestMs: longestTurnMs,
        isNextWaiting: () => queue().some((id) => id !== member.id),
        onTimeout: () =>
          addNotice(thread, `⚠ ${member.name} has worked for 20 minutes, so the next bot goes on.`, member.id),
      });
    } catch (error) {
      if (!state.signal.aborted) {
        addNotice(thread, `⚠ ${member.name} could not answer: ${reasonOf(error)}`, member.id);
      }
      return undefined;
    }
  }

  /** Prompts the bot and returns its reply. If the turn fails, the error is in the bot's own conversation. */
  async function promptBot(
    user: User,
    thread: RoundThread,
    { turn, message, state }: TurnRequest,
  ): Promise<string | undefined> {
    const { member } = turn;
    const conversationId = await startSeat(user, thread, member);
    if (state.isOver) return undefined;
    const files = await copyHandedOverFiles(thread, turn);
    if (state.isOver) return undefined;
    const text = promptOf(thread, turn, message, files);
    threads.change(thread, ({ speaking }) => ({ speaking: speaking && { ...speaking, isAsked: true } }));
    const replies = await agents.promptAndWait(conversationId, {
      parts: [{ type: "text", text }],
      model: modelOf(member),
    });
    const lines = replies.flatMap((reply) => toRoundLine(reply, member) ?? []);
    threads.change(thread, (current) => ({ lines: [...current.lines, ...lines] }));
    const hasFailed = replies.at(-1)?.info.error !== undefined;
    return hasFailed ? undefined : lines.map((line) => line.text).join("\n");
  }

  /** Returns the bot's session for the thread. Creates a new one if there is none, or if `isReplaced` is set. */
  function openSeat(user: User, thread: RoundThread, { id: projectId }: RoundMember, isReplaced = false): string {
    const known = threads.find(thread.ownerId, thread.threadId)?.seats[projectId];
    const seat = seats.open(user, {
      projectId,
      ...(!isReplaced && known !== undefined && { sessionId: known }),
      name: `Room: ${thread.room.name}`,
      roomThreadId: thread.threadId,
    });
    threads.change(thread, (current) => ({ seats: { ...current.seats, [projectId]: seat } }));
    return seat;
  }

  /**
   * Starts the bot's computer. If that fails, tries once more with a new session, which receives the conversation so
   * far.
   */
  async function startSeat(user: User, thread: RoundThread, member: RoundMember): Promise<string> {
    const seat = openSeat(user, thread, member);
    try {
      return await seats.start(seat);
    } catch (error) {
      console.warn(`[rooms] The computer of session ${seat} does not start, so its bot gets a new one:`, error);
      const fresh = openSeat(user, thread, member, true);
      threads.change(thread, ({ catchUpFor }) => ({ catchUpFor: [...new Set([...catchUpFor, member.id])] }));
      return seats.start(fresh);
    }
  }

  /**
   * Copies the files that other bots link to when they hand over to this bot, and returns their attachment tags.
   * Includes earlier hand-overs that the bot has not seen. It may have been waiting for its turn already, or the user
   * may have sent a newer message first.
   */
  async function copyHandedOverFiles(
    thread: RoundThread,
    { member, from }: RoomTurn<RoundMember>,
  ): Promise<readonly string[]> {
    const { lines, seats: sessionIds, seen, dropped } = threads.find(thread.ownerId, thread.threadId) ?? thread;
    const unseen = lines.slice(Math.max(0, (seen[member.id] ?? 0) - dropped));
    const missed = unseen.filter(({ text }) => mentionedInReply(text, [member]).length > 0);
    const tags: string[] = [];
    for (const senderId of new Set([from?.id, ...missed.map(({ botId }) => botId)])) {
      if (senderId === undefined || senderId === member.id) continue;
      const request = missed.find(({ botId }) => botId === senderId) ?? lines.at(-1);
      const start = lines.slice(0, request && lines.indexOf(request)).findLastIndex(({ botId }) => botId === undefined);
      const replies = lines.slice(Math.max(0, start)).filter(({ botId }) => botId === senderId);
      const files = linkedFiles(replies.map(({ text }) => text).join("\n"));
      const copied = await seats.copyFiles(files, sessionIds[senderId] ?? "", sessionIds[member.id] ?? "");
      tags.push(...copied.map(({ copyPath, name }) => `<attached-file path="${copyPath}" name="${name}" />`));
    }
    return tags;
  }

  /** The room note with what the bot has missed, followed by the user's message or the hand-off. */
  function promptOf(
    thread: RoundThread,
    { member, from }: RoomTurn<RoundMember>,
    message: RoundLine,
    files: readonly string[],
  ): string {
    const { room, members, lines, seen, dropped, catchUpFor } = threads.find(thread.ownerId, thread.threadId) ?? thread;
    const isCatchingUp = catchUpFor.includes(member.id);
    const nameOf = ({ botId, name = "Another agent" }: RoundLine) =>
      members.find(({ id }) => id === botId)?.name ?? name;
    const isMissed = (line: RoundLine) =>
      (line.id !== message.id || from !== undefined) && (line.botId !== member.id || isCatchingUp);
    const unseen = isCatchingUp ? lines : lines.slice(Math.max(0, (seen[member.id] ?? 0) - dropped));
    const isRequest = ({ botId, text, to = [] }: RoundLine) =>
      botId === undefined ? to.includes(member.id) : mentionedInReply(text, [member]).length > 0;
    const missed = newestMissedLines(unseen.filter(isMissed), isCatchingUp, ({ botId }) => botId, isRequest);
    const note = buildRoomNote({
      roomName: room.name,
      myName: member.name,
      memberNames: members.map(({ name }) => name),
      bulletin: room.bulletin,
      missed: missed.map((line) => ({ ...(line.botId !== undefined && { from: nameOf(line) }), text: line.text })),
      isCatchingUp,
    });
    threads.change(thread, (current) => ({
      seen: { ...current.seen, [member.id]: current.dropped + current.lines.length },
      catchUpFor: current.catchUpFor.filter((id) => id !== member.id),
    }));
    // The prompt must end with the user's message, because the app recognises the prompt by this ending.
    const request = from ? [handOffRequest(from.name, member.name), ...files] : [...files, message.text];
    return [note, ...request].join("\n\n");
  }

  function addNotice(thread: RoundThread, text: string, botId?: string): undefined {
    const notice = { id: crypto.randomUUID(), ...(botId && { botId }), text, at: Date.now() };
    threads.change(thread, ({ notices }) => ({ notices: [...notices, notice] }));
  }

  /**
   * Posts a notice that names the bots that had not received the message when the platform stopped. The conversations
   * of the other bots show how their turns ended.
   */
  function closeInterrupted(thread: RoundThread): void {
    const { speaking, queued, members } = thread;
    const unanswered = [...(speaking && !speaking.isAsked ? [speaking.botId] : []), ...queued];
    if (!speaking && unanswered.length === 0) return;
    threads.change(thread, () => ({ speaking: null, queued: [] }));
    const names = members.flatMap(({ id, name }) => (unanswered.includes(id) ? name : []));
    if (names.length > 0) {
      addNotice(thread, `⚠ Orvane restarted before ${names.join(" and ")} had answered. Send the message again.`);
    }
  }
}

function countSeenLines(
  seed: readonly RoundLine[],
  upTo: Readonly<Record<string, number>> = {},
): Record<string, number> {
  const countUntil = (time: number) => seed.filter(({ at }) => at <= time).length;
  return Object.fromEntries(Object.entries(upTo).map(([botId, time]) => [botId, countUntil(time)]));
}

function membersInOrder(members: readonly RoundMember[], ids: readonly string[]): readonly RoundMember[] {
  return members.toSorted((one, other) => ids.indexOf(one.id) - ids.indexOf(other.id));
}

function toRoundLine(message: RuntimeMessage, { id: botId, name }: RoundMember): RoundLine | undefined {
  const { info } = message;
  if (info.role !== "assistant") return undefined;
  const text = shownTexts(message).join("\n").trim();
  return text ? { id: info.id, botId, name, text, at: info.time.created } : undefined;
}

function modelOf({ model }: RoundMember): { providerID: string; modelID: string } | undefined {
  const [, providerID, modelID] = /^([^/]+)\/(.+)$/.exec(model ?? "") ?? [];
  return providerID && modelID ? { providerID, modelID } : undefined;
}
