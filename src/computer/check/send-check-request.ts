import { reasonOf } from "@shared/errors/reason";
import { ApiError, fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import { readComputerStatus, readLocalVmStatus } from "./computer-status";
import type { CheckRequest, CheckResponse } from "./next-step";

/** Sends one of the check's requests. Never rejects. */
export async function sendCheckRequest(
  to: CheckRequest,
  { id, threadId }: Pick<Bot, "id" | "threadId">,
  signal: AbortSignal,
): Promise<CheckResponse> {
  const path = `/api/bots/${encodeURIComponent(id)}`;
  const query = `?threadId=${encodeURIComponent(threadId)}`;
  try {
    switch (to) {
      case "vm":
        return { to, status: readLocalVmStatus(await fetchLocalApi(`${path}/local-computer${query}`, { signal })) };
      case "computer":
        return { to, status: readComputerStatus(await fetchLocalApi(`${path}/computer${query}`, { signal })) };
      case "provision": {
        const started = await fetchLocalApi(`${path}/computer/provision`, { method: "POST", signal });
        return { to, status: readComputerStatus(started) };
      }
    }
  } catch (error) {
    const status = error instanceof ApiError ? error.status : undefined;
    return { to, failure: { message: reasonOf(error), status } };
  }
}
