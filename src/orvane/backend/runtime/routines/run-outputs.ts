import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { stripConfettiMarker } from "@/lib/conversation/confetti";
import { stripMarkdown } from "@/lib/conversation/preview-line";
import type { RoutineRun } from "@/lib/records/routine";
import { cloudApi } from "../../platform/cloud-api";
import { undefinedIfForbidden } from "../../platform/not-found";

/**
 * The answers of completed runs, by run id. The platform's triggers do not contain them, so they are read from the
 * runs' threads.
 */
const outputs = new Map<string, RunOutput>();

type RunOutput = Pick<RoutineRun, "output" | "isOutputUnavailable">;

const MESSAGES_MAX = 40;
const OUTPUT_LENGTH_MAX = 2000;

const text = z.string().catch("");
const transcriptSchema = z.object({ messages: z.array(z.object({ role: text, created: text, text })) });
type Messages = z.infer<typeof transcriptSchema>["messages"];

/** A run's answer; empty until `readRunOutput` has found it. */
export function knownRunOutput(runId: string): RunOutput {
  return outputs.get(runId) ?? {};
}

export async function readRunOutput({ id, botId, threadId, startedAt = 0 }: RoutineRun): Promise<RunOutput> {
  if (!outputs.has(id)) {
    const path = `/projects/${botId}/sessions/${threadId}/transcript?limit=${MESSAGES_MAX}&chars=${OUTPUT_LENGTH_MAX}`;
    const response = await cloudApi
      .get(path)
      .catch(undefinedIfForbidden)
      .catch(ignored("the run shows without its answer until the next reading", {}));
    const transcript = transcriptSchema.safeParse(response).data;
    const output = transcript && plainText(answerOfRun(transcript.messages, startedAt));
    if (response === undefined) outputs.set(id, { isOutputUnavailable: true });
    else if (transcript) outputs.set(id, output ? { output } : {});
  }
  return knownRunOutput(id);
}

function plainText(markdown: string): string {
  return stripMarkdown(stripConfettiMarker(markdown))
    .replace(/\n\s*\n/g, "\n")
    .trim();
}

/** The last answer to the run's own prompt. The thread may contain messages from before and after the run. */
function answerOfRun(messages: Messages, startedAt: number): string {
  const prompt = messages.findIndex(({ role, created }) => role === "user" && Date.parse(created) >= startedAt);
  // The run's prompt may be older than the fetched messages.
  if (prompt < 0 || (prompt === 0 && messages.length === MESSAGES_MAX)) return "";
  const later = messages.slice(prompt + 1);
  const next = later.findIndex(({ role }) => role === "user");
  return later.slice(0, next < 0 ? undefined : next).findLast((message) => message.text.trim())?.text ?? "";
}
