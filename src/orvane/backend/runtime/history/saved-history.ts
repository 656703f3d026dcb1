import type { RuntimeMessage } from "@shared/runtime/messages";
import { z } from "zod";
import { cloudApi } from "../../platform/cloud-api";
import { readHistory } from "../threads/runtime-records";

const answerSchema = z.object({ available: z.literal(true), source: z.literal("mirror"), messages: z.unknown() });

/** The newest messages of a thread as its runtime saved them, also while the computer sleeps; null when there are none. */
export async function readSavedRuntimeHistory(
  projectId: string,
  threadId: string,
): Promise<readonly RuntimeMessage[] | null> {
  const path = `/projects/${projectId}/sessions/${threadId}/transcript?shape=sync&history=true&limit=200`;
  const answer = await cloudApi.get(path).catch(() => undefined);
  const history = readHistory(answerSchema.safeParse(answer).data?.messages);
  return history?.length ? history : null;
}
