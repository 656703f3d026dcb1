import { reasonOf } from "@shared/errors/reason";
import { mentionedInReply } from "@shared/rooms/mentions";
import { groupResponders } from "@shared/rooms/responders";
import { buildRoomNote, handOffRequest, newestMissedLines } from "@shared/rooms/room-note";
import {
  handOffsUsedUpNotice,
  lostTurnNotice,
  type RoomTurn,
  RoundQueue,
  type RoundState,
  runRound,
} from "@shared/rooms/round";
import { baseName, extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { ownWords } from "@/lib/attachments/request-text";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { isErrorRow } from "@/lib/turn-errors/error-row";
import { turnErrorText } from "@/lib/turn-errors/turn-error-text";
import { abortable, pause } from "@/orvane/sdk/abortable";
import { onThreadChange, onThreadRemoved } from "../bots/bot-events";
import type { BotRecord } from "../bots/bot-record";
import { findBot } from "../bots/registry";
import type { LiveThread } from "../threads/live-threads";
import { wakeThreadComputer } from "../turns/computer/wake-computer";
import { openLiveThread } from "../turns/live-stream";
import { emitThreadMessages } from "../turns/publish";
import { holdSendLock } from "../turns/send/other-tabs";
import { addUserMessage } from "../turns/send/post-message";
import { deliverToThread } from "../turns/send/send-to-thread";
import { isMessageInFlight } from "../turns/send/send-trackers";
import { isTurnOpen, onTurnEnd } from "../turns/turn";
import { releaseSentUpload } from "../uploads/unsent-uploads";
import { hasActiveRun, relayRunOf, setLocalTurn } from "./group-chat-activity";
import { changeRoomThread, findRoom, findRoomThread } from "./group-chat-list";
import { isNote, messageText, type RoomRecord } from "./group-chat-records";
import { correctTimesAtTurnStart } from "./message-times";
import { missedAttachments } from "./missed-attachments";
import { forgetOpenRounds, readOpenRounds, storeOpenRound } from "./open-rounds";
import { handedOverFiles, passFiles, repliedFiles, withMissedFiles } from "./passed-files";
import { addNote, emitGroupFrame, emitRoomMessages } from "./publish";
import { forgetRelayedConversation } from "./relayed-conversation";
import { ensureRoomSeat, loadRoomSeatHistories, retireRoomSeat } from "./seats";
import {
  type MemberIdentity,
  quotedText,
  roomMemberIdentity,
  roomMembersOf,
  roomTranscript,
  seatRows,
  senderOf,
  textForBots,
} from "./transcript";
import { addWaitingMessage, isMessageWaiting, removeFromWaiting } from "./waiting-messages";

/** The longest turn. After this time, the next bot starts even if the current one is still working. */
export const LONGEST_TURN_MS = 20 * 60_000;

/** How often to check whether the relay's run or a bot's turn has ended, in case no event reports it. */
const END_CHECK_MS = 500;

const queues = new Map<string, RoundQueue>();

export type Turn = RoomTurn<MemberIdentity>;

/**
 * Whether a bot has received its prompt for a turn. If an earlier page load has sent it, only the reply is missing. If
 * the page closed before it stored that the prompt was sent, the bot's messages show whether it was ("unknown").
 */
type PromptState = "not sent" | "sent" | "unknown";

interface RoundOptions {
  readonly firstPrompt?: PromptState;
  /** Whether any bot has received the message, so that Stop must not return it to the composer. */
  readonly isReceived?: boolean;
  /** The hand-offs already counted, if this continues a round that a page reload interrupted. */
  readonly handOffs?: number;
}

/**
 * Makes the bots answer a message one after another, controlled by this page. Used if the platform's relay cannot
 * accept the message. Returns immediately.
 */
export function startRoomTurns(
  threadId: string,
  turns: readonly Turn[],
  message: TextMessage,
  { firstPrompt = "not sent", isReceived = firstPrompt === "sent", handOffs = 0 }: RoundOptions = {},
): void {
  const room = findRoomThread(threadId)?.room;
  if (!room) return;
  const queue = queues.get(room.id) ?? new RoundQueue();
  queues.set(room.id, queue);
  if (!isReceived) addWaitingMessage({ threadId, message, isRelayed: false });
  forgetRounds(room); // the new round replaces the earlier ones
  storeOpenRound(threadId, remainingRound({ message, turns, isFirstPrompted: firstPrompt === "sent", handOffs }));
  const running = queue
    .start((state) => playRound({ threadId, turns, message, firstPrompt, handOffs, state }))
    .catch((error) => console.error(`[orvane rooms] ${room.name}: turn crashed`, error));
  holdSendLock(threadId, running); // prevents other windows from resuming the round
}

/** Whether this page has a round of the group chat that has not ended. It may still wait for the relay's run to end. */
export function hasLocalRound(roomId: string): boolean {
  return queues.get(roomId)?.isEmpty === false;
}

interface LocalRound {
  readonly threadId: string;
  readonly turns: readonly Turn[];
  readonly message: TextMessage;
  readonly firstPrompt: PromptState;
  readonly handOffs: number;
  readonly state: RoundState;
}

/** Runs a round. It stays in storage until it has ended, so that another page load can continue it. */
async function playRound({ threadId, turns, message, firstPrompt, handOffs, state }: LocalRound): Promise<void> {
  const currentRoom = () => findRoomThread(threadId)?.room;
  const members = () => {
    const room = currentRoom();
    return room ? roomMembersOf(room).map(roomMemberIdentity) : [];
  };
  let promptState = firstPrompt;
  try {
    while (isRelayAhead(threadId) && !state.signal.aborted) await pause(END_CHECK_MS, state.signal);
    forgetRelayedConversation(threadId, message.id); // the relay does not see this round
    const lost: MemberIdentity[] = [];
    const left = await runRound<MemberIdentity>({
      turns,
      handOffs,
      members,
      isOver: () => state.isOver || !currentRoom(),
      takeTurn: async (turn, next, handOffsSoFar) => {
        const taking = takeTurn({ threadId, turn, next, handOffs: handOffsSoFar, message, promptState, state });
        promptState = "not sent"; // even for a bot that has answered already: another bot may have mentioned it
        const reply = await taking;
        if (!reply) lost.push(turn.member);
        return reply?.map(messageText).join("\n").trim() || undefined;
      },
      onHandOffsUsedUp: (from, to) => {
        console.info(
          `[orvane rooms] ${currentRoom()?.name}: ${from.name} mentioned ${to.name}, but this message already used its 6 handoffs`,
        );
        const bot = findBot(to.id);
        if (bot) addNote(threadId, { text: handOffsUsedUpNotice(to), from: senderOf(bot) });
      },
    });
    if (state.isOver && !state.signal.aborted) {
      reportLostTurns(threadId, message, [...lost, ...left.map(({ member }) => member)]);
    }
  } finally {
    if (!state.isOver) {
      removeFromWaiting(threadId, message.id);
      forgetOpenRounds([threadId]);
      const { images, files } = extractAttachmentTags(message.text);
      for (const { path } of [...images, ...files]) void releaseSentUpload(baseName(path));
    }
  }
}

/** Whether this page's round must wait for the relay's run. It ignores turns longer than `LONGEST_TURN_MS`. */
function isRelayAhead(threadId: string): boolean {
  const { speaking } = relayRunOf(threadId) ?? {};
  return hasActiveRun(threadId) && !(speaking && Date.now() - speaking.since > LONGEST_TURN_MS);
}

/**
 * Tells the user which bots did not answer because of a newer message. The bots that respond to the newer one see both.
 */
function reportLostTurns(threadId: string, message: TextMessage, lost: readonly MemberIdentity[]): void {
  const nextIds = readOpenRounds()[threadId]?.nextIds ?? [];
  for (const member of lost.filter(({ id }) => !nextIds.includes(id))) {
    const bot = findBot(member.id);
    const text = lostTurnNotice(member);
    // One note is enough for several messages in a row.
    const rows = findRoomThread(threadId)?.thread.userMessages ?? [];
    const isNamed = rows.some(
      (row) => row.from?.botId === member.id && row.kind === "text" && row.text === text && row.at >= message.at,
    );
    if (bot && !isNamed) addNote(threadId, { text, from: senderOf(bot) });
  }
}

/** Ends all rounds of the group chat. The caller must abort the bot that is speaking. */
export function endRoomTurns(roomId: string): void {
  queues.get(roomId)?.stop();
  const room = findRoom(roomId);
  if (room) forgetRounds(room);
}

function forgetRounds({ threads }: RoomRecord): void {
  forgetOpenRounds(threads.map(({ threadId }) => threadId));
}

interface RemainingRound extends Pick<LocalRound, "message" | "turns" | "handOffs"> {
  readonly isFirstPrompted: boolean;
}

/** The part of a round that another page load would have to continue. */
function remainingRound({ message, turns, isFirstPrompted, handOffs }: RemainingRound) {
  const ids = turns.map(({ member }) => member.id);
  const mentionedBy = Object.fromEntries(turns.flatMap(({ member, from }) => (from ? [[member.id, from.id]] : [])));
  return {
    messageId: message.id,
    isReceived: !isMessageWaiting(message),
    askedId: isFirstPrompted ? ids[0] : undefined,
    nextIds: isFirstPrompted ? ids.slice(1) : ids,
    mentionedBy,
    handOffs,
  };
}

interface TurnRequest {
  readonly threadId: string;
  readonly turn: Turn;
  /** The turns that follow this one in the round. */
  readonly next: readonly Turn[];
  readonly handOffs: number;
  readonly message: TextMessage;
  readonly promptState: PromptState;
  readonly state: RoundState;
}

/**
 * Runs one bot's turn and returns its reply; undefined if the round was over before the bot had its prompt. A failure
 * is shown as a note.
 */
async function takeTurn(request: TurnRequest): Promise<readonly ChatMessage[] | undefined> {
  const { threadId, turn, state } = request;
  const bot = findBot(turn.member.id);
  const room = findRoomThread(threadId)?.room;
  if (!bot || !room?.memberIds.includes(turn.member.id)) return [];
  setLocalTurn(room.id, { threadId, botId: turn.member.id, startedAt: Date.now() });
  emitGroupFrame(room.id);
  try {
    return await abortable(promptBot(bot, request), state.signal);
  } catch (error) {
    if (state.signal.aborted) return [];
    // During a reload, requests fail and timers stop: this pause never ends, so the next page load continues the round.
    await pause(0);
    console.error(`[orvane rooms] ${room.name}: ${bot.project.name}'s turn failed:`, error);
    const reason = `${bot.project.name} could not answer: ${reasonOf(error)}`;
    const text = turnErrorText(reason, `${room.name}/${bot.project.name} turn`);
    addNote(threadId, { text, from: senderOf(bot) });
    removeFromWaiting(threadId, request.message.id);
    return [];
  } finally {
    setLocalTurn(room.id, undefined);
    emitRoomMessages(threadId);
    emitGroupFrame(room.id);
  }
}

/**
 * Sends the bot its prompt, unless the bot already has it, and returns the bot's reply at the end of the turn. Returns
 * undefined if the round was over first.
 */
async function promptBot(bot: BotRecord, request: TurnRequest): Promise<readonly ChatMessage[] | undefined> {
  const { threadId, turn, next, handOffs, message, state } = request;
  const round = { message, turns: [turn, ...next], handOffs };
  if (request.promptState !== "sent") {
    storeOpenRound(threadId, remainingRound({ ...round, isFirstPrompted: false }));
  }
  const missedFiles = await missedAttachments(threadId, turn.member.id, message.id);
  const live = await openSeat(threadId, bot);
  if (state.isOver) return undefined;
  if (hasReceivedPrompt(request, bot.messages.get(live.threadId) ?? [])) {
    await waitForTurnEnd(live);
    emitThreadMessages(live);
    const reply = lastReplyOf(threadId, turn.member);
    // Record the delivery again, because the page may have closed before it was recorded.
    const told = [message, ...(turn.from ? lastReplyOf(threadId, turn.from) : [])];
    if (reply.length > 0) markAsTold(threadId, turn.member, new Set(told.map(({ id }) => id)));
    return reply;
  }
  const passedFiles = await passFiles(live, filesToPass(request));
  if (state.isOver) return undefined;
  const files = [...new Set([...missedFiles, ...passedFiles])].join("\n");
  const isCatchingUp = findRoomThread(threadId)?.thread.catchUpFor.includes(turn.member.id) ?? false;
  const seat = { bot, sessionId: live.threadId };
  const before = new Set(seatRows(seat).map(({ id }) => id));
  const { prompt, toldIds } = buildPrompt(request, isCatchingUp, files);
  const attachments = attachmentCount(message, turn);
  const newRows = () => seatRows(seat).filter(({ id }) => !before.has(id));
  const stopFollowing = onThreadChange((_, sessionId) => {
    const [first] = sessionId === seat.sessionId ? newRows() : [];
    if (!first) return;
    stopFollowing();
    correctTimesAtTurnStart(threadId, message.id, first.at);
  });
  const logOutcome = (result: string) =>
    console.info(
      `[orvane rooms] ${findRoomThread(threadId)?.room.name}: ${bot.project.name} took the floor${turn.from ? ` (mentioned by ${turn.from.name})` : ""} ${result}${attachments}`,
    );
  const sent = addUserMessage(bot, live.threadId, prompt, { hasOwnTurn: true });
  await deliverToThread(bot, live.threadId, sent).catch((error) => {
    stopFollowing();
    logOutcome(reasonOf(error));
    throw error;
  });
  markAsTold(threadId, turn.member, toldIds);
  removeFromWaiting(threadId, message.id);
  if (!state.isOver) storeOpenRound(threadId, remainingRound({ ...round, isFirstPrompted: true }));
  logOutcome("ok");
  if (isCatchingUp) {
    changeRoomThread(threadId, ({ catchUpFor }) => ({ catchUpFor: catchUpFor.filter((id) => id !== turn.member.id) }));
  }
  await waitForTurnEnd(live);
  emitThreadMessages(live);
  stopFollowing();
  return newRows().filter(isReply);
}

/** The files of the message to which the user replies, and those of the replies that hand over to the bot. */
function filesToPass({ threadId, turn: { member, from }, message }: TurnRequest) {
  const place = findRoomThread(threadId);
  if (!place) return [];
  if (!from) return withMissedFiles(repliedFiles(place, member.id, message), place, member);
  const bot = findBot(from.id);
  const reply = lastReplyOf(threadId, from).map(messageText).join("\n");
  const files = bot
    ? handedOverFiles(place, member.id, message, reply, senderOf(bot, place.thread.seats[from.id]))
    : [];
  return withMissedFiles(files, place, member);
}

/** Whether a seat with these rows has the prompt for the turn. */
function hasReceivedPrompt(request: TurnRequest, rows: readonly ChatMessage[]): boolean {
  switch (request.promptState) {
    case "not sent":
      return false;
    case "sent":
      return rows.some(isPrompt); // otherwise, this seat has replaced the one that received the prompt
    case "unknown":
      return rows.some((row) => isPromptFor(request, row));
  }
}

function isPrompt({ role }: ChatMessage): boolean {
  return role === "user";
}

/** Whether a seat's row is the prompt for the turn. */
function isPromptFor({ threadId, turn: { member, from }, message }: TurnRequest, row: ChatMessage): boolean {
  const since = from ? lastReplyOf(threadId, from).map(({ at }) => at) : [];
  const request = from ? handOffRequest(from.name, member.name) : messageText(message);
  return isPrompt(row) && row.at >= Math.max(message.at, ...since) && messageText(row).endsWith(request);
}

/** The rows that the bot has written since its last prompt. */
function lastReplyOf(threadId: string, { id: botId }: MemberIdentity): readonly ChatMessage[] {
  const sessionId = findRoomThread(threadId)?.thread.seats[botId] ?? "";
  const rows = findBot(botId)?.messages.get(sessionId) ?? [];
  return rows.slice(rows.findLastIndex(isPrompt) + 1).filter(isReply);
}

function isReply(row: ChatMessage): boolean {
  return row.kind === "text" && !isErrorRow(row);
}

/** Wakes the bot's computer and connects to its agent. A seat whose computer does not start is replaced once. */
async function openSeat(threadId: string, bot: BotRecord): Promise<LiveThread> {
  let sessionId = await ensureRoomSeat(threadId, bot);
  const stage = await wakeThreadComputer(bot, sessionId);
  const isReplaced = stage !== undefined && hasFailedToStart(stage);
  if (isReplaced) sessionId = await retireRoomSeat(threadId, bot, sessionId, stage);
  await loadRoomSeatHistories(threadId);
  try {
    return await openLiveThread(bot, sessionId);
  } catch (error) {
    const failedStage = /runtime not ready \(stage: (\w+)\)/i.exec(reasonOf(error))?.[1] ?? "";
    if (isReplaced || !hasFailedToStart(failedStage)) throw error;
    return openLiveThread(bot, await retireRoomSeat(threadId, bot, sessionId, failedStage));
  }
}

function hasFailedToStart(stage: string): boolean {
  return /^(?:stopped|failed)$/i.test(stage);
}

/**
 * Records that a bot has received these messages. Call it only after the delivery: if that fails or the page closes,
 * the bot's next prompt must include them. Takes ids, because the times of the messages may have been corrected during
 * the delivery.
 */
function markAsTold(threadId: string, { id: botId }: MemberIdentity, messageIds: ReadonlySet<string>): void {
  const { room, thread } = findRoomThread(threadId) ?? {};
  const newest = room && thread && roomTranscript(room, thread).findLast(({ id }) => messageIds.has(id));
  if (!newest) return;
  changeRoomThread(threadId, ({ relayedUpTo }) => ({
    relayedUpTo: { ...relayedUpTo, [botId]: Math.max(relayedUpTo[botId] ?? 0, newest.at) },
  }));
}

/**
 * Builds a bot's prompt: a note with the messages that it has missed, then the user's message or the other bot's
 * request. Also returns the ids of these messages.
 */
function buildPrompt({ threadId, turn, message }: TurnRequest, isCatchingUp: boolean, files: string) {
  const { room, thread } = findRoomThread(threadId) ?? {};
  if (!room || !thread) throw new Error("The room thread was deleted");
  const { member, from } = turn;
  const since = isCatchingUp ? 0 : (thread.relayedUpTo[member.id] ?? 0);
  // The reply that mentions the bot is always included, even if its timestamp looks old.
  const due = new Set((from ? lastReplyOf(threadId, from) : []).map(({ id }) => id));
  const missed = roomTranscript(room, thread).filter(
    (row) =>
      (row.at > since || due.has(row.id)) &&
      (row.id !== message.id || from !== undefined) &&
      (row.from?.botId !== member.id || isCatchingUp) &&
      messageText(row) !== "" &&
      !isNote(row),
  );
  const members = roomMembersOf(room).map(roomMemberIdentity);
  const isRequest = (row: ChatMessage) => {
    if (row.from) return mentionedInReply(messageText(row), [member]).length > 0;
    // A bot without a turn so far may have joined after the message.
    if (since === 0 || row.kind !== "text") return false;
    return groupResponders(ownWords(row.text), members, room).some(({ id }) => id === member.id);
  };
  const quoted = newestMissedLines(missed, isCatchingUp, (row) => row.from?.botId, isRequest);
  const note = buildRoomNote({
    roomName: room.name,
    myName: member.name,
    memberNames: members.map(({ name }) => name),
    bulletin: room.bulletin,
    missed: quoted.map((row) => ({ from: row.from?.name, text: quotedText({ room, thread }, row) })),
    isCatchingUp,
  });
  const request = from
    ? [handOffRequest(from.name, member.name), files]
    : [files, textForBots({ room, thread }, message)];
  return {
    prompt: [note, ...request].filter(Boolean).join("\n\n"),
    toldIds: new Set([message, ...missed].map(({ id }) => id)),
  };
}

/** Resolves when the bot's turn is over, its session was deleted, or the turn has lasted too long. */
function waitForTurnEnd(live: LiveThread): Promise<void> {
  return new Promise((resolve) => {
    const isOver = () => !isTurnOpen(live) && !isMessageInFlight(live);
    const finishWaiting = () => {
      for (const stop of stops) stop();
      resolve();
    };
    // An ended turn may continue immediately, for example with an open plan, so let the other listeners run first.
    const check = () => setTimeout(() => isOver() && finishWaiting());
    const timer = setTimeout(finishWaiting, LONGEST_TURN_MS);
    // The bot may already have answered a prompt from an earlier page load. Then no event reports the end of the turn.
    const checks = setInterval(check, END_CHECK_MS);
    const stops = [
      onTurnEnd((ended) => ended === live && check()),
      onThreadRemoved((_, sessionId) => sessionId === live.threadId && finishWaiting()),
      () => clearTimeout(timer),
      () => clearInterval(checks),
    ];
    check();
  });
}

function attachmentCount({ text }: TextMessage, { from }: Turn): string {
  const { images, files } = extractAttachmentTags(from ? "" : text);
  const count = images.length + files.length;
  return count === 0 ? "" : ` (${count} ${count === 1 ? "attachment" : "attachments"})`;
}
