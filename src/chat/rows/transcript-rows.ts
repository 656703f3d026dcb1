import { translate } from "@/lib/language/translate";
import type { ActivityMessage, ChatMessage, TextMessage } from "@/lib/records/message";
import { isSameDay } from "@/lib/time/date-format";
import { formatDuration } from "@/lib/time/duration";
import { isErrorRow } from "@/lib/turn-errors/error-row";
import { followUpsOf } from "../tools/follow-ups";

/** What stands in one place of a transcript. */
export type TranscriptRow =
  | { readonly kind: "message"; readonly message: ChatMessage }
  /** Calls that succeeded one after another. */
  | { readonly kind: "run"; readonly id: string; readonly messages: readonly ActivityMessage[] }
  /** What a bot said on the way to its answer. */
  | {
      readonly kind: "turn";
      readonly id: string;
      readonly turnId: string;
      readonly label: string;
      readonly messages: readonly TextMessage[];
    };

type TurnRow = Extract<TranscriptRow, { kind: "turn" }>;

/** Less is not worth telling. */
const SHORTEST_TOLD_MS = 1000;

/** The rows of a thread of a bot. Nothing folds from the anchor on: the bot, or the reader, is still at it. */
export function chatTranscriptRows(messages: readonly ChatMessage[], anchorId?: string): readonly TranscriptRow[] {
  return buildTranscriptRows(messages, true, anchorId);
}

/** The rows of a room, where every bot's words stay. */
export function groupTranscriptRows(messages: readonly ChatMessage[]): readonly TranscriptRow[] {
  return buildTranscriptRows(messages, false);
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
      // Calls on both sides of a folded text belong together.
    } else if (index < foldsUntil && isFoldableToolActivity(message)) {
      if (run[0] && !belongTogether(run[0], message)) endRun();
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
 * Each turn's texts before its answer, by the message in whose place they stand. A turn that failed or was stopped has no
 * answer: what it had said until then is all there is, and stays in sight.
 */
export function groupTurnMessages(messages: readonly ChatMessage[]): {
  readonly byAnchorId: ReadonlyMap<string, TurnRow>;
  readonly hiddenIds: ReadonlySet<string>;
} {
  const byAnchorId = new Map<string, TurnRow>();
  const hiddenIds = new Set<string>();
  /** The texts of each turn so far, and when the turn began. */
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
      const label = workedLabel(message.at - turn.startedAt);
      if (first) byAnchorId.set(first.id, { kind: "turn", id: `turn:${turnId}`, turnId, label, messages: turn.texts });
      for (const { id } of turn.texts) hiddenIds.add(id);
    }
  }
  return { byAnchorId, hiddenIds };
}

function workedLabel(elapsed: number): string {
  if (elapsed < SHORTEST_TOLD_MS) return translate("chat.run.worked");
  return translate("chat.run.workedFor", { elapsed: formatDuration(elapsed) });
}

/** What is under way, has failed or leaves something in the thread is always seen. */
export function isFoldableToolActivity(message: ChatMessage): message is ActivityMessage {
  if (message.kind !== "activity" || message.comm || message.threadRef || message.ruleNote) return false;
  const { tool } = message;
  if (!tool.ok || tool.name.startsWith("error:")) return false;
  const { page, connectRequest, memoryFile } = followUpsOf(tool);
  return !tool.preview && !page && !connectRequest && !memoryFile;
}

function belongTogether(one: ChatMessage, other: ChatMessage): boolean {
  return one.role === other.role && one.from?.botId === other.from?.botId && isSameDay(one.at, other.at);
}
