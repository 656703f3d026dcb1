import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { MAX_LISTED_MESSAGES } from "@/orvane/sdk/runtime/runtime-client";
import { type CallOptions, cloudApi, repeatIfConnectionLost } from "../../platform/cloud-api";
import type { ListedMessage } from "../threads/conversation";

const messageSchema = z.object({ info: z.looseObject({ id: z.string().min(1) }), parts: z.array(z.unknown()) });

const responseSchema = z.object({
  available: z.literal(true),
  source: z.literal("mirror"),
  messages: z.array(messageSchema).min(1),
});

/**
 * Fetches the thread's newest messages as saved by its runtime; works while the computer sleeps. Null if there are
 * none.
 */
export async function readSavedRuntimeHistory(
  projectId: string,
  threadId: string,
  limit = MAX_LISTED_MESSAGES,
  options?: CallOptions,
): Promise<readonly ListedMessage[] | null> {
  const response = await fetchHistory(historyPath(projectId, threadId, limit), options).catch(
    ignored("the caller reads the compact transcript, and reports its failure"),
  );
  return responseSchema.safeParse(response).data?.messages ?? null;
}

/** Fetches the page of saved messages before a message. Throws if the request fails. */
export async function readOlderRuntimeHistory(
  projectId: string,
  threadId: string,
  messageId: string,
): Promise<readonly ListedMessage[]> {
  const path = historyPath(projectId, threadId, MAX_LISTED_MESSAGES);
  const response = await fetchHistory(`${path}&before=${encodeURIComponent(messageId)}`, { isLong: true });
  return responseSchema.safeParse(response).data?.messages ?? [];
}

/** Repeats a lost request once, because the network often changes again shortly after this computer has woken. */
function fetchHistory(path: string, options?: CallOptions): Promise<unknown> {
  return repeatIfConnectionLost(() => cloudApi.get(path, options));
}

function historyPath(projectId: string, threadId: string, limit: number): string {
  return `/projects/${projectId}/sessions/${threadId}/transcript?shape=sync&history=true&limit=${limit}`;
}
