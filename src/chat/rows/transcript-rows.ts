import { translate } from "@/lib/language/translate";
import type { ActivityMessage, ChatMessage, TextMessage } from "@/lib/records/message";
import { isSameDay } from "@/lib/time/date-format";
import { formatDuration } from "@/lib/time/duration";
import { isErrorRow } from "@/lib/turn-errors/error-row";
import { followUpsOf } from "../tools/follow-ups";

/** One row of a transcript: a single message or a collapsed group. */
export type TranscriptRow =
  | { readonly kind: "message"; readonly message: ChatMessage }
  /** Consecutive successful tool calls. */
  | { readonly kind: "run"; readonly id: string; readonly messages: readonly ActivityMessage[] }
  /** Messages that the bots of a group chat sent to each other. */
  | { readonly kind: "exchange"; readonly id: string; readonly messages: readonly ChatMessage[] }
  /** The progress texts that came before a turn's final reply. */
  | {
      readonly kind: "turn";
      readonly id: string;
      readonly turnId: string;
      readonly label: string;
      readonly messages: readonly TextMessage[];
    };

type TurnRow = Extract<TranscriptRow, { kind: "turn" }>;

/** Shorter durations are left out of the label. */
const MIN_SHOWN_DURATION_MS = 1000;

/** The rows of a bot's thread. Messages from `anchorId` on belong to a turn in progress and are not collapsed. */
export function chatTranscriptRows(messages: readonly ChatMessage[], anchorId?: string): readonly TranscriptRow[] {
  return buildTranscriptRows(messages, true, anchorId);
}

/**
 * The rows of a group chat, in which tool calls and long exchanges between bots collapse, but turns do not. Hidden tool
 * calls are left out first, so that they do not interrupt an exchange.
 */
export function groupTranscriptRows(
  messages: readonly ChatMessage[],
  showsToolCalls: boolean,
): readonly TranscriptRow[] {
  const shown = messages.filter((message) => showsToolCalls || !isHiddenWithToolCalls(message));
  return foldBotExchanges(buildTranscriptRows(shown, false));
}

/** Exchanges with fewer answers are not collapsed. */
const EXCHANGE_MIN_RUN = 3;

type MessageOfRow = Extract<TranscriptRow, { kind: "message" }>;

/**
 * Collapses consecutive answers of at least two bots. The last answer stays visible, because it is the result. Anything
 * else between two answers, such as reasoning, ends the exchange.
 */
function foldBotExchanges(rows: readonly TranscriptRow[]): readonly TranscriptRow[] {
  const folded: TranscriptRow[] = [];
  let exchange: MessageOfRow[] = [];

  function endExchange(): void {
    const answers = answersOf(exchange.map(({ message }) => message)).slice(0, -1);
    const messages = answers.flat();
    const senders = new Set(messages.map(({ from }) => from?.botId));
    const [first] = messages;
    if (first && answers.length >= EXCHANGE_MIN_RUN && senders.size > 1) {
      folded.push({ kind: "exchange", id: `exchange:${first.id}`, messages }, ...exchange.slice(messages.length));
    } else {
      folded.push(...exchange);
    }
    exchange = [];
  }

  for (const row of rows) {
    if (row.kind === "message" && isMemberText(row.message)) {
      exchange.push(row);
    } else {
      endExchange();
      folded.push(row);
    }
  }
  endExchange();
  return folded;
}

/** Groups consecutive texts of the same bot: one answer may consist of several. */
export function answersOf(messages: readonly ChatMessage[]): readonly (readonly ChatMessage[])[] {
  const answers: ChatMessage[][] = [];
  for (const message of messages) {
    const last = answers.at(-1);
    if (last?.[0]?.from?.botId === message.from?.botId) last?.push(message);
    else answers.push([message]);
  }
  return answers;
}

/** Whether the message is a text from a bot of the group. Errors do not count, because they must stay visible. */
function isMemberText(message: ChatMessage): message is TextMessage {
  return message.role === "bot" && message.kind === "text" && message.from !== undefined && !isErrorRow(message);
}

function isHiddenWithToolCalls(message: ChatMessage): boolean {
  return message.kind === "digest" || isFoldableToolActivity(message);
}

function buildTranscriptRows(
  messages: readonly ChatMessage[],
  foldsTurns: boolean,
  anchorId?: string,
): readonly TranscriptRow[] {
  const foldsUntil = anchorId === undefined ? messages.length : messages.findIndex(({ id }) => id === anchorId);
  const { byAnchorId, hiddenIds } = groupTurnMessages(foldsTurns ? messages.slice(0, Math.max(0, foldsUntil)) : []);
  const rows: TranscriptRow[] = [];
  let run: ActivityMessage[] = [];

  function endRun(): void {
    const [first] = run;
    if (first && run.length > 1) rows.push({ kind: "run", id: `run:${first.id}`, messages: run });
    else if (first) rows.push({ kind: "message", message: first });
    run = [];
  }

  for (const [index, message] of messages.entries()) {
    const turn = byAnchorId.get(message.id);
    if (turn) {
      endRun();
      rows.push(turn);
    } else if (hiddenIds.has(message.id)) {
      // Skip it without ending the run: calls on both sides of a collapsed text form one run.
    } else if (index < foldsUntil && isFoldableToolActivity(message)) {
      if (run[0] && !haveSameSenderAndDay(run[0], message)) endRun();
      run.push(message);
    } else {
      endRun();
      rows.push({ kind: "message", message });
    }
  }
  endRun();
  return rows;
}

/**
 * Groups each turn's progress texts, keyed by the id of the first. A failed or stopped turn is not grouped: it has no
 * final reply, so its progress texts must stay visible.
 */
function groupTurnMessages(messages: readonly ChatMessage[]): {
  readonly byAnchorId: ReadonlyMap<string, TurnRow>;
  readonly hiddenIds: ReadonlySet<string>;
} {
  const byAnchorId = new Map<string, TurnRow>();
  const hiddenIds = new Set<string>();
  /** Each turn's start time and progress texts, by turn id. */
  const turns = new Map<string, { readonly startedAt: number; readonly texts: TextMessage[] }>();
  let askedAt: number | undefined;
  for (const message of messages) {
    if (message.role === "user") askedAt = message.at;
    const { turnId } = message;
    if (message.role !== "bot" || message.kind !== "text" || !turnId) continue;
    const turn = turns.get(turnId);
    if (!message.turnTerminal) {
      if (turn) turn.texts.push(message);
      else turns.set(turnId, { startedAt: askedAt ?? message.at, texts: [message] });
    } else if (turn && !isErrorRow(message)) {
      const [first] = turn.texts;
      const label = workedLabel((message.endedAt ?? message.at) - turn.startedAt);
      if (first) byAnchorId.set(first.id, { kind: "turn", id: `turn:${turnId}`, turnId, label, messages: turn.texts });
      for (const { id } of turn.texts) hiddenIds.add(id);
    }
  }
  return { byAnchorId, hiddenIds };
}

function workedLabel(elapsed: number): string {
  if (elapsed < MIN_SHOWN_DURATION_MS) return translate("chat.run.worked");
  return translate("chat.run.workedFor", { elapsed: formatDuration(elapsed) });
}

/** Only plain successful calls collapse. Running or failed calls, and those with a follow-up, stay visible. */
export function isFoldableToolActivity(message: ChatMessage): message is ActivityMessage {
  if (message.kind !== "activity" || message.comm || message.threadRef || message.ruleNote) return false;
  const { tool } = message;
  if (!tool.ok || tool.name.startsWith("error:")) return false;
  const { page, connectRequest, memoryFile } = followUpsOf(tool);
  return !tool.preview && !page && !connectRequest && !memoryFile;
}

function haveSameSenderAndDay(one: ChatMessage, other: ChatMessage): boolean {
  return one.role === other.role && one.from?.botId === other.from?.botId && isSameDay(one.at, other.at);
}
