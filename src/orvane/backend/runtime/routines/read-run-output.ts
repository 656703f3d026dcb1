import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { stripConfettiMarker } from "@/lib/conversation/confetti";
import { stripMarkdown } from "@/lib/conversation/preview-line";
import type { RoutineRun } from "@/lib/records/routine";
import { cloudApi, repeatIfConnectionLost } from "../../platform/cloud-api";
import { undefinedIfForbidden } from "../../platform/not-found";
import { readSavedRuntimeHistory } from "../history/saved-history";
import { Conversation } from "../threads/conversation";
import { visibleText } from "../threads/pending-messages";
import { knownRunOutput, type RunOutput, runOutputs } from "./run-outputs";

/** Simultaneous reads of the same run share one request. */
const reads = new Map<string, Promise<void>>();

const MESSAGES_AT_FIRST = 40;
/**
 * The number of messages to read if the first ones do not include the run. A routine can use one thread for all its
 * runs.
 */
const MESSAGES_MAX = 200;
const OUTPUT_LENGTH_MAX = 2000;

const text = z.string().catch("");
const messageSchema = z.object({
  role: text,
  created: text,
  completed: z.unknown().optional(),
  text,
  error: z.unknown().optional(),
});
const transcriptSchema = z.object({ messages: z.array(messageSchema) });
/** A platform may provide the compact transcript only while the thread's computer is running. */
const unavailableSchema = z.object({ available: z.literal(false) });
export type Messages = z.infer<typeof transcriptSchema>["messages"];

/**
 * Reads a run's answer from its thread, because the platform's triggers do not contain it. `runs` are all known runs,
 * because several routines can use the same thread.
 */
export async function readRunOutput(run: RoutineRun, runs: readonly RoutineRun[]): Promise<RunOutput> {
  const { id } = run;
  if (!runOutputs.has(id)) {
    const others = runs.filter(({ threadId, prompt }) => threadId === run.threadId && prompt !== run.prompt);
    const read = reads.get(id) ?? fetchOutput(run, others.map(promptOf)).finally(() => reads.delete(id));
    reads.set(id, read);
    await read;
  }
  return knownRunOutput(id);
}

/** The text of a run's prompt as the transcript contains it. */
export function promptOf({ prompt, routineName }: RoutineRun): string {
  return (prompt.trim() || routineName).slice(0, OUTPUT_LENGTH_MAX);
}

async function fetchOutput(run: RoutineRun, otherPrompts: readonly string[], count = MESSAGES_AT_FIRST): Promise<void> {
  const { id, startedAt = 0 } = run;
  const messages = await readRunMessages(run, count);
  if (messages === null) runOutputs.set(id, { isOutputUnavailable: true });
  if (!messages) return;
  // If even the oldest of these messages is newer than the run's start, the run's prompt may be older.
  const hasPrompt = messages.length < count || Date.parse(messages[0]?.created ?? "") < startedAt;
  if (!hasPrompt && count < MESSAGES_MAX) return fetchOutput(run, otherPrompts, MESSAGES_MAX);
  if (hasPrompt) saveRunOutput(run, messages, otherPrompts);
  else runOutputs.set(id, {});
}

/** Saves the run's answer from its thread's messages, which must include the run's prompt. */
export function saveRunOutput(run: RoutineRun, messages: Messages, otherPrompts: readonly string[] = []): void {
  const output = plainText(answerOfRun(messages, run, otherPrompts));
  runOutputs.set(run.id, output ? { output } : {});
}

/** Reads the newest messages of a run's thread. Null if the user may not read it, undefined if the request fails. */
export async function readRunMessages(run: RoutineRun, count: number): Promise<Messages | null | undefined> {
  const { botId, threadId } = run;
  const path = `/projects/${botId}/sessions/${threadId}/transcript?limit=${count}&chars=${OUTPUT_LENGTH_MAX}`;
  const response = await repeatIfConnectionLost(() => cloudApi.get(path))
    .catch(undefinedIfForbidden)
    .catch(ignored("the run shows without its answer until the next reading", {}));
  if (response === undefined) return null;
  return unavailableSchema.safeParse(response).success
    ? readSavedMessages(run, count)
    : transcriptSchema.safeParse(response).data?.messages;
}

/** Reads the thread's newest messages as its agent has saved them. Undefined if there are none. */
async function readSavedMessages({ botId, threadId = "" }: RoutineRun, count: number): Promise<Messages | undefined> {
  const saved = await readSavedRuntimeHistory(botId, threadId, count);
  if (!saved) return undefined;
  const conversation = new Conversation();
  conversation.mergeRuntimeMessages(saved);
  return conversation.messages.map((message) => {
    const { role, time, finish, error } = message.info;
    return {
      role,
      created: new Date(time.created).toJSON(),
      completed: finish === "tool-calls" ? undefined : time.completed,
      text: visibleText(message).slice(0, OUTPUT_LENGTH_MAX),
      error: error && { name: error.name, message: error.data?.message },
    };
  });
}

function plainText(markdown: string): string {
  return stripMarkdown(stripConfettiMarker(markdown))
    .replace(/\n\s*\n/g, "\n")
    .trim();
}

/**
 * The last answer to the run's own prompt. The thread may contain messages from before and after the run, and from the
 * user or other runs while this one was waiting. If the user wrote before the first answer, the next one still belongs
 * to the run.
 */
function answerOfRun(messages: Messages, run: RoutineRun, otherPrompts: readonly string[]): string {
  const { startedAt = 0 } = run;
  const candidates = messages.filter(
    ({ role, created, text }) =>
      role === "user" && Date.parse(created) >= startedAt && !otherPrompts.includes(text.trim()),
  );
  // The routine's prompt may have been edited since the run.
  const asked = candidates.find(({ text }) => text.trim() === promptOf(run)) ?? candidates[0];
  const prompt = asked ? messages.indexOf(asked) : -1;
  if (prompt < 0) return "";
  const later = messages.slice(prompt + 1);
  const turnEnd = later.findIndex(({ completed }) => completed);
  const next = later.findIndex(({ role }) => role === "user");
  const isAnswer = ({ role, text }: Messages[number]) => role !== "user" && text.trim() !== "";
  const answer =
    later.slice(0, next < 0 ? undefined : next).findLast(isAnswer) ?? later.slice(0, turnEnd + 1).find(isAnswer);
  const text = answer?.text ?? "";
  return text.length < OUTPUT_LENGTH_MAX ? text : `${text}…`;
}
