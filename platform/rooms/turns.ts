import { reasonOf } from "@shared/errors/reason";
import {
  buildRoomDigest,
  buildRoomMessage,
  MAX_DIGEST_LINES,
  type MissedMessage,
  parseRoomDigestPrompt,
  parseRoomMessagePrompt,
} from "@shared/rooms/cloud-room-prompt";
import { type CloudRoom, roomAnswerCandidates, roomLeadSessionId } from "@shared/rooms/cloud-rooms";
import { blankQuotations } from "@shared/rooms/code-regions";
import {
  findMentionTarget,
  findRoomTokens,
  isEveryoneToken,
  type Mentioned,
  mentionFullNames,
  mentionTokenOf,
  nicknamesOf,
} from "@shared/rooms/mention-tokens";
import { MAX_HAND_OFFS } from "@shared/rooms/round";
import type { RuntimeMessage } from "@shared/runtime/messages";
import type { User, Users } from "../accounts/users";
import type { Agents } from "../agent/agents";
import { newId } from "../agent/conversation";
import { shownTexts } from "../agent/shown-texts";
import { awaitReply, LONGEST_TURN_MS } from "../group-chats/await-reply";
import type { Projects } from "../projects/service";
import { personLabel, seatLabel } from "./describe-room";
import type { LoggedMessage } from "./message-log";
import type { Room, RoomRecords, Seat, Turn } from "./room-records";

/**
 * The turns in which a room's bots respond to its messages, one after another, also while no page is open. Every turn
 * that begins ends in a reply or in a message that says why there is none.
 */
export interface RoomTurns {
  /** Queues the bots that respond to a person's message. If the room is paused, none of them does. */
  respondTo(room: Room, message: LoggedMessage): { readonly isPaused: boolean };
  /**
   * Empties the queue and ends the running turn. Returns the session whose agent this has stopped. If a person has
   * stopped the room, the others read there why their questions stay unanswered.
   */
  stop(roomId: string, stoppedBy?: User): Promise<string | undefined>;
  /**
   * Removes a bot from the queue and ends its turn. Call it before removing the bot from the room, so that the bot can
   * report the questions that it leaves unanswered.
   */
  dismiss(roomId: string, sessionId: string): Promise<void>;
  /** Stops starting turns. The running turn and the queue stay stored for the next start. */
  close(): void;
}

export interface TurnProjects extends Pick<Projects, "findThread" | "nameOf"> {
  readonly roomSeats: Pick<Projects["roomSeats"], "start" | "conversationOf">;
}

interface Target extends Mentioned {
  /** The bot's seat in the room. Undefined for a person. */
  readonly seat?: Seat;
}

export function openRoomTurns(
  rooms: RoomRecords,
  projects: TurnProjects,
  users: Pick<Users, "byId">,
  agents: Pick<Agents, "promptAndWait" | "prompt" | "abortMessage" | "history" | "isAsking">,
  describe: (room: Room) => CloudRoom,
  longestTurnMs = LONGEST_TURN_MS,
): RoomTurns {
  /** The abort controllers of the running turns and the ids of their prompts, by room id. */
  const running = new Map<string, { readonly ending: AbortController; readonly promptID: string }>();
  let isClosed = false;
  // Resume after this tick, because the agents depend on services that are not created yet.
  setImmediate(() => {
    for (const room of rooms.all()) resume(room);
  });

  return {
    respondTo(room, message) {
      const mentioned = mentionedIn(room, message.text);
      const isPlain = mentioned.length === 0;
      const sessionIds = isPlain ? defaultResponders(room) : mentioned.flatMap(({ seat }) => seat?.sessionId ?? []);
      if (sessionIds.length === 0) return { isPaused: false };
      if (isPlain && room.isPaused) return { isPaused: true };
      rooms.change(room.roomId, () => ({ isPaused: false, handOffs: 0 }));
      enqueue(room.roomId, message.seq, sessionIds);
      return { isPaused: false };
    },
    async stop(roomId, stoppedBy) {
      const { speaking, queue = [] } = rooms.find(roomId) ?? {};
      rooms.change(roomId, () => ({ queue: [] }));
      const interruption = interrupt(roomId, speaking?.sessionId);
      const reported = new Set<number>();
      for (const turn of speaking ? [speaking, ...queue] : queue) {
        const sender = rooms.log(roomId).find(turn.seq)?.sender;
        const isOthers = stoppedBy && sender?.kind === "member" && sender.userId !== stoppedBy.userId;
        if (!isOthers || reported.has(turn.seq)) continue;
        reported.add(turn.seq);
        postAsBot(roomId, turn, `⚠ I could not answer: ${personLabel(stoppedBy)} has stopped me`);
      }
      return (await interruption) ? speaking?.sessionId : undefined;
    },
    async dismiss(roomId, sessionId) {
      const { speaking, late = [], queue = [] } = rooms.find(roomId) ?? {};
      const isOther = (turn: Turn) => turn.sessionId !== sessionId;
      rooms.change(roomId, () => ({ queue: queue.filter(isOther) }));
      const isSpeaking = speaking?.sessionId === sessionId;
      const interruption = isSpeaking && interrupt(roomId, sessionId);
      for (const turn of speaking ? [...late, speaking, ...queue] : [...late, ...queue]) {
        if (!isOther(turn)) postAsBot(roomId, turn, "⚠ I could not answer: I was removed from the room");
      }
      await interruption;
    },
    close() {
      isClosed = true;
    },
  };

  function mentionedIn(room: Room, text: string): readonly Target[] {
    const targets = mentionTargetsIn(room);
    const found = findRoomTokens(text).flatMap(({ kind, text: token }) => {
      if (kind === "link") return [];
      // "@here" notifies the people in the room and summons no bot.
      if (isEveryoneToken(token)) return token.toLowerCase() === "here" ? [] : targets.filter(({ seat }) => seat);
      return findMentionTarget(token, targets) ?? [];
    });
    return [...new Set(found)];
  }

  function mentionTargetsIn(room: Room): readonly Target[] {
    const seats = presentSeats(room).map((seat) => ({
      ids: [seat.sessionId],
      names: [seat.displayName, projects.nameOf(seat.projectId)].filter((name) => name != null),
      seat,
    }));
    const people = room.people.map(({ userId }) => {
      const user = users.byId(userId);
      return {
        ids: [userId],
        names: user ? [personLabel(user), user.email] : [],
        nicknames: nicknamesOf(user?.account.name, user?.email),
      };
    });
    return [...seats, ...people];
  }

  /** The sessions that respond to a message without mentions. */
  function defaultResponders(room: Room): readonly string[] {
    const described = describe(room);
    if (room.mode === "room" || room.responder?.kind === "mentions") return [];
    if (room.responder?.kind === "everyone") {
      return roomAnswerCandidates(described.members).map(({ session_id }) => session_id);
    }
    const lead = roomLeadSessionId(described);
    return lead ? [lead] : [];
  }

  function presentSeats({ seats }: Room): readonly Seat[] {
    return seats.filter(({ sessionId }) => projects.findThread(sessionId));
  }

  function enqueue(roomId: string, seq: number, sessionIds: readonly string[]): void {
    rooms.change(roomId, ({ queue }) => ({
      queue: [...queue, ...sessionIds.map((sessionId) => ({ sessionId, seq }))],
    }));
    startTurns(roomId);
  }

  function startTurns(roomId: string): void {
    if (running.has(roomId)) return;
    takeTurns(roomId).catch((error) => console.error(`[rooms] The turns in room ${roomId} ended early:`, error));
  }

  async function takeTurns(roomId: string): Promise<void> {
    for (;;) {
      const [turn, ...queue] = rooms.find(roomId)?.queue ?? [];
      if (!turn || isClosed) return;
      const ending = new AbortController();
      // Save the turn before adding it to `running`. If saving fails, for example on a full disk, the next message must
      // be able to start the turns again.
      rooms.change(roomId, () => ({ speaking: turn, queue }));
      const promptID = newId("msg");
      running.set(roomId, { ending, promptID });
      try {
        await takeTurn(roomId, turn, promptID, ending.signal);
      } catch (error) {
        console.error(`[rooms] A turn in room ${roomId} crashed:`, error);
      }
      running.delete(roomId);
      if (isClosed) return; // The next start reports the interruption and continues with the queue.
      rooms.change(roomId, () => ({ speaking: null }));
    }
  }

  async function takeTurn(roomId: string, turn: Turn, promptID: string, stopped: AbortSignal): Promise<void> {
    const isOther = ({ sessionId }: Turn) => sessionId !== turn.sessionId;
    // Let the bot go on: `respond` posts its reply later, for example once its owner has answered a request.
    const onTimeout = () => {
      const conversationId = projects.roomSeats.conversationOf(turn.sessionId);
      const isAsking = conversationId !== undefined && agents.isAsking(conversationId);
      const reason = isAsking ? "I am still waiting for my owner's decision" : "I am still working";
      rooms.change(roomId, ({ late = [], queue }) => ({
        late: [...late, turn],
        // Move the bot's own further turns to the end, because they have to wait for this one.
        queue: [...queue.filter(isOther), ...queue.filter((queued) => !isOther(queued))],
      }));
      postAsBot(roomId, turn, `⚠ ${reason} after 20 minutes, so the next bot goes on.`);
      return undefined;
    };
    const isNextWaiting = () => rooms.find(roomId)?.queue.some(isOther) ?? false;
    const limits = { stopped, longestMs: longestTurnMs, isNextWaiting, onTimeout };
    await awaitReply(respond(roomId, turn, promptID, stopped), limits);
  }

  /** Prompts the bot, then posts its reply or the reason why it has none. Posts nothing if the turn was stopped. */
  async function respond(roomId: string, turn: Turn, promptID: string, stopped: AbortSignal): Promise<void> {
    try {
      const reply = await promptBot(roomId, turn, promptID, stopped);
      if (reply && !isClosed && !stopped.aborted) handOver(roomId, turn, postAsBot(roomId, turn, reply));
    } catch (error) {
      if (!isClosed && !stopped.aborted) postAsBot(roomId, turn, `⚠ I could not answer: ${reasonOf(error)}`);
    }
    const { late = [] } = rooms.find(roomId) ?? {};
    const isOther = ({ sessionId, seq }: Turn) => sessionId !== turn.sessionId || seq !== turn.seq;
    if (late.length > 0 && !isClosed) rooms.change(roomId, () => ({ late: late.filter(isOther) }));
  }

  /** Prompts the bot and returns the last text of its reply. Throws if its turn fails. */
  async function promptBot(
    roomId: string,
    { sessionId, seq }: Turn,
    promptID: string,
    stopped: AbortSignal,
  ): Promise<string | undefined> {
    if (!projects.findThread(sessionId)) throw new Error("my thread was deleted");
    const conversationId = await projects.roomSeats.start(sessionId);
    const room = rooms.find(roomId);
    const seat = room?.seats.find((candidate) => candidate.sessionId === sessionId);
    const message = rooms.log(roomId).find(seq);
    if (stopped.aborted || isClosed || !room || !seat || !message) return undefined;
    const missed = messagesMissedBy(room, seat, message, agents.history(conversationId));
    rooms.change(roomId, ({ seats }) => ({
      seats: seats.map((other) => (other.sessionId === sessionId ? withSeen(other, message, missed) : other)),
    }));
    const [first, ...others] = missed;
    if (first) agents.prompt(conversationId, buildRoomDigest(room.name, [first, ...others]));
    const threadStart = message.replyTo === null ? undefined : rooms.log(roomId).find(message.replyTo);
    const text = buildRoomMessage(
      { room: room.name, replyTo: message.replyTo, ...toMissedMessage(message) },
      {
        myName: nameOf(seat),
        others: presentSeats(room).flatMap((other) =>
          other === seat ? [] : (mentionTokenOf(nameOf(other)) ?? nameOf(other)),
        ),
        instructions: room.instructions,
        threadStart: threadStart && toMissedMessage(threadStart),
      },
    );
    const replies = await agents.promptAndWait(conversationId, { parts: [{ type: "text", text }] }, promptID);
    const error = replies.at(-1)?.info.error;
    // Deleting a thread deletes its conversation first, which ends the turn.
    if (agents.history(conversationId).length === 0) throw new Error("my thread was deleted");
    // The bot's owner has stopped the turn, or has denied one of its requests.
    if (error?.name === "MessageAbortedError") throw new Error("my owner has stopped me");
    if (error) throw new Error(error.data?.message ?? error.name);
    return replies.map(replyTextOf).findLast((text) => text !== "");
  }

  /**
   * Returns the messages that the bot has not seen, including those after `message`, such as answers of other bots. Of
   * the thread of `message`, also returns what earlier digests have left out and what was written before the bot
   * joined.
   */
  function messagesMissedBy(
    room: Room,
    { sessionId, seenSeq, seenLater = [] }: Seat,
    { seq, replyTo }: LoggedMessage,
    history: readonly RuntimeMessage[],
  ): readonly MissedMessage[] {
    const log = rooms.log(room.roomId);
    const asked = room.queue.flatMap((turn) => (turn.sessionId === sessionId ? turn.seq : []));
    const known = new Set([seq, ...asked, ...seenLater]);
    const unseen = log.page({ after: seenSeq, limit: Number.POSITIVE_INFINITY });
    const inThread =
      replyTo === null ? [] : log.page({ thread: replyTo, before: seenSeq + 1, limit: MAX_DIGEST_LINES });
    const earlier = inThread.filter((reply) => reply.replyTo !== null);
    const told = earlier.length === 0 ? new Set() : numbersIn(room.name, history);
    return [...earlier.filter((reply) => !told.has(reply.seq)), ...unseen]
      .filter(({ seq, sender }) => !known.has(seq) && !(sender.kind === "session" && sender.sessionId === sessionId))
      .map((missed) => ({
        ...toMissedMessage(missed),
        isInThread: replyTo !== null && missed.replyTo === replyTo,
      }));
  }

  function postAsBot(roomId: string, { sessionId, seq }: Turn, text: string): LoggedMessage | undefined {
    const room = rooms.find(roomId);
    const seat = room?.seats.find((candidate) => candidate.sessionId === sessionId);
    if (!room || room.archivedAt || !seat) return undefined; // the room is gone, or the bot was removed from it
    const log = rooms.log(roomId);
    const label = seatLabel(seat, projects.nameOf(seat.projectId));
    const replyTo = log.find(seq)?.replyTo ?? null;
    const bots = presentSeats(room).map((other) => ({ name: nameOf(other), id: other.sessionId }));
    return log.post({
      text: mentionFullNames(text, bots),
      replyTo,
      sender: { kind: "session", sessionId, label },
    });
  }

  /** Queues the bots that a bot's reply mentions, until the room's hand-offs are used up. */
  function handOver(roomId: string, { sessionId, seq }: Turn, reply: LoggedMessage | undefined): void {
    const room = rooms.find(roomId);
    if (!room || !reply) return;
    const tokens = findRoomTokens(blankQuotations(reply.text)).filter(
      ({ kind, text }) => kind === "mention" && !isEveryoneToken(text),
    );
    const targets = mentionTargetsIn(room);
    const mentioned = new Set(tokens.flatMap(({ text }) => findMentionTarget(text, targets)?.seat?.sessionId ?? []));
    mentioned.delete(sessionId);
    for (const next of mentioned) {
      const { handOffs = MAX_HAND_OFFS, queue = [] } = rooms.find(roomId) ?? {};
      // A bot that is queued for another message also gets a turn for this reply: the prompt for the other message does
      // not contain it.
      if (queue.some((turn) => turn.sessionId === next && turn.seq === seq)) continue;
      if (handOffs >= MAX_HAND_OFFS) {
        rooms.change(roomId, () => ({ isPaused: true }));
        const reason = `the bots have handed over ${MAX_HAND_OFFS} times since a person last asked`;
        postAsBot(roomId, { sessionId: next, seq }, `⚠ I did not answer, because ${reason}. Mention me to go on.`);
        return;
      }
      rooms.change(roomId, () => ({ handOffs: handOffs + 1 }));
      enqueue(roomId, reply.seq, [next]);
    }
  }

  /**
   * Ends a room's turn. If the agent has begun with the room's message, stops the agent and returns true. Otherwise,
   * the agent continues, because it may be working for the thread's owner.
   */
  async function interrupt(roomId: string, sessionId: string | undefined): Promise<boolean> {
    const turn = running.get(roomId);
    turn?.ending.abort();
    const conversationId = sessionId && projects.roomSeats.conversationOf(sessionId);
    return turn && conversationId ? agents.abortMessage(conversationId, turn.promptID) : false;
  }

  /** After a restart, reports the interrupted turns in the room and continues with the queue. */
  function resume({ roomId, speaking, late = [] }: Room): void {
    const interrupted = speaking ? [...late, speaking] : late;
    for (const turn of interrupted) {
      postAsBot(roomId, turn, "⚠ Orvane restarted before I had answered. Ask me again.");
    }
    if (interrupted.length > 0) rooms.change(roomId, () => ({ speaking: null, late: [] }));
    startTurns(roomId);
  }

  function nameOf({ displayName, projectId, botName }: Seat): string {
    return displayName ?? projects.nameOf(projectId) ?? botName;
  }
}

function withSeen(seat: Seat, message: LoggedMessage, missed: readonly MissedMessage[]): Seat {
  const seenSeq = Math.max(seat.seenSeq, message.seq);
  const seen = [...(seat.seenLater ?? []), ...missed.map(({ seq }) => seq)];
  return { ...seat, seenSeq, seenLater: seen.filter((seq) => seq > seenSeq) };
}

/** Returns the numbers of the room's messages that are quoted in the prompts of a bot's conversation. */
function numbersIn(room: string, history: readonly RuntimeMessage[]): ReadonlySet<number> {
  const texts = history.flatMap(({ info, parts }) =>
    info.role === "user" ? parts.flatMap((part) => (part.type === "text" ? part.text : [])) : [],
  );
  const numbers = texts.flatMap((text) => {
    const prompt = parseRoomMessagePrompt(text) ?? parseRoomDigestPrompt(text);
    if (prompt?.room !== room) return [];
    return "lines" in prompt ? prompt.lines.map(({ seq }) => seq) : prompt.seq;
  });
  return new Set(numbers);
}

function toMissedMessage({ seq, sender, text }: LoggedMessage): MissedMessage {
  return { seq, sender: { kind: sender.kind, name: sender.label }, text };
}

function replyTextOf(message: RuntimeMessage): string {
  return shownTexts(message).join("\n\n").trim();
}
