import { z } from "zod";
import { cloudApi } from "../../platform/cloud-api";
import type { ListedMessage } from "../threads/conversation";

const messageSchema = z.object({ info: z.looseObject({ id: z.string().min(1) }), parts: z.array(z.unknown()) });

const answerSchema = z.object({
  available: z.literal(true),
  source: z.literal("mirror"),
  messages: z.array(messageSchema).min(1),
});

/** The newest messages of a thread as its runtime saved them, also while the computer sleeps; null when there are none. */
export async function readSavedRuntimeHistory(
  projectId: string,
  threadId: string,
): Promise<readonly ListedMessage[] | null> {
  const path = `/projects/${projectId}/sessions/${threadId}/transcript?shape=sync&history=true&limit=200`;
  const answer = await cloudApi.get(path).catch(() => undefined);
  return answerSchema.safeParse(answer).data?.messages ?? null;
}
